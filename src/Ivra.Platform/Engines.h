#pragma once

namespace Ivra::Platform {

/// An engine is a module that links a large library, so that the program starts without that (`ivra_engine` in CMake).
/// Loads it, and gives the pointer that it exports as `IvraEngine`. Throws `std::runtime_error` where it is missing, or
/// of another version than the program: an update replaces the modules while the program runs on.
const void* LoadEngine(const char* name);

/// `handler` is called for each one that is of another version, on whatever thread wants it.
void SetReplacedEngineHandler(void (*handler)());

}  // namespace Ivra::Platform
