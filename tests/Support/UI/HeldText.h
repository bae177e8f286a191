#pragma once
#include <QObject>
#include <memory>

namespace Ivra::Testing {

/// As long as the result lives, the input method holds back this text until it is to commit, as it does
/// with the last syllable in Korean.
std::unique_ptr<QObject> HoldBack(const QString& text);

}  // namespace Ivra::Testing
