#pragma once
#include <QString>
#include <typeinfo>

namespace Ivra::Framework {

/// "Ivra.Framework.Ioc". For error texts only: a name that is stored or sent is a constant of its class.
QString FullTypeName(const std::type_info& type);

}  // namespace Ivra::Framework
