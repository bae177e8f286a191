// Precompiled for the test programs.
#include "Plain.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "../../tests/Support/Printing.h"  // Seen by all, or the linker would pick a way of printing at random.
