#pragma once
#include "Ivra.Framework/Storage/FindByName.h"

namespace Ivra::Framework {

/// `LikenessOf` for names in data and settings. There "05 Flat" is never "06 Flat", while a board takes these for one
/// file that people have numbered anew.
Likeness LikenessInData(QStringView written, QStringView today);

}  // namespace Ivra::Framework
