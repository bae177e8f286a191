#pragma once
#include <QStringList>
#include <functional>

namespace Ivra::Platform {

/// Starts one of the desktop's helpers, which hands something to the program that the user has chosen for it.
/// Answers once, from the event loop: whether a program has taken it.
void HandOver(const QString& helper, const QStringList& arguments, std::function<void(bool)> answer);

}  // namespace Ivra::Platform
