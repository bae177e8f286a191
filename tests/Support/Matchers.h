#pragma once
#include <gmock/gmock.h>
#include <QString>

namespace Ivra::Testing {

/// `HasSubstr` for Qt's texts.
MATCHER_P(Says, part, "") { return arg.contains(part); }

}  // namespace Ivra::Testing
