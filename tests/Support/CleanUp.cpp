/*
 * Runs the work and reports a std::exception as a test failure instead of passing it on.
 */
#include "Support/CleanUp.h"

#include <gtest/gtest.h>

namespace Ivra::Testing {

void CleanUp(const std::function<void()>& work) {
  try {
    work();
  } catch (const std::exception& failure) {
    ADD_FAILURE() << "It leaves something behind: " << failure.what();
  }
}

}  // namespace Ivra::Testing
