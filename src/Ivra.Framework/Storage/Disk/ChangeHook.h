#pragma once
#include <functional>

#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Framework::Disk {

/// The single steps of which every change to a disk is made.
enum class Change { CreateFile, Write, Flush, Rename, CreateFolder, Delete };

/// Called before each step, on the thread that makes it; the path of a rename is its target.
/// What it throws fails the step: that is how tests fill a disk or kill the program.
using ChangeHook = std::function<void(Change change, const FilePath& path)>;
/// Null removes the hook. Returns when no call of the former one runs any more: it may use what ends with its caller.
void SetChangeHook(ChangeHook hook);

}  // namespace Ivra::Framework::Disk
