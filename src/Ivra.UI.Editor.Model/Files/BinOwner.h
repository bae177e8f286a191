#pragma once
#include <vector>

#include "Ivra.Framework/Storage/Disk/ProcessLock.h"

namespace Ivra::UI::Editor {

/// Holds one recycle bin, so that no other editor empties it or finishes its renames. Programs on this computer see a
/// lock; others take a bin only after a day without a change in it. For the pool.
class BinOwner {
 public:
  /// Of a new bin, whose folder is made with the first thing in it.
  static std::shared_ptr<BinOwner> Create();
  /// Of all bins in the universe whose editors have ended.
  static std::vector<std::shared_ptr<BinOwner>> TakeAbandoned(const FilePath& universe);

  BinOwner(QString name, std::optional<Framework::Disk::ProcessLock> lock)
      : _name(std::move(name)), _lock(std::move(lock)) {}

  /// The universe's folder may get another name meanwhile.
  FilePath BinIn(const FilePath& universe) const { return universe.Child(_name); }
  /// Shows other computers that the bin is in use: call it every hour.
  void Touch(const FilePath& universe) const;
  /// Deletes the bin with all that lies in it.
  void DeleteBin(const FilePath& universe) const;

 private:
  QString _name;
  std::optional<Framework::Disk::ProcessLock> _lock;  // None for another computer's bin.
};

}  // namespace Ivra::UI::Editor
