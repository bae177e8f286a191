#pragma once
#include <atomic>

#include "Ivra.Framework/Storage/Disk/ChangeHook.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"

namespace Ivra::Testing {

enum class Mishap {
  Kill,      ///< Nothing reaches the disk any more.
  FullDisk,  ///< Nothing can be added; renaming and deleting go on.
};

/// Strikes at that step on the disk, counted from 0, for as long as it lives.
class Sabotage {
 public:
  Sabotage(Mishap mishap, int step) : _stepsLeft(step) {
    Disk::SetChangeHook([this, mishap](Disk::Change change, const FilePath&) {
      const int left = _stepsLeft--;
      const bool needsRoom = change != Disk::Change::Delete && change != Disk::Change::Rename;
      if (left == 0 || (left < 0 && (mishap == Mishap::Kill || needsRoom))) throw DiskFullException("Struck.");
    });
  }
  Sabotage(const Sabotage&) = delete;
  ~Sabotage() { Disk::SetChangeHook({}); }

  bool HasStruck() const { return _stepsLeft < 0; }

 private:
  std::atomic<int> _stepsLeft;
};

}  // namespace Ivra::Testing
