#pragma once
#include <QStringList>
#include <chrono>
#include <functional>

namespace Ivra::Platform {

/// Starts one of the desktop's helpers, which hands something to the program that the user has chosen for it.
/// Answers once, from the event loop: whether a program has taken it. The helper may last as long as that
/// program, but mostly fails at once: one that still runs after `timeToFail` counts as a success. If it was none,
/// `failedLate` follows.
void HandOver(const QString& helper, const QStringList& arguments, std::function<void(bool)> answer,
              std::function<void()> failedLate = {}, std::chrono::milliseconds timeToFail = std::chrono::seconds(3));

}  // namespace Ivra::Platform
