#pragma once
#include <functional>

namespace Ivra::Testing {

/// Does what a destructor has to. A wait in vain fails the test there, and would else end all others with the program.
void CleanUp(const std::function<void()>& work);

}  // namespace Ivra::Testing
