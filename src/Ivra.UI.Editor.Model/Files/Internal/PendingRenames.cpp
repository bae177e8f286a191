#include "Ivra.UI.Editor.Model/Files/Internal/PendingRenames.h"

#include "Ivra.Framework/Core/Json/JsonHelper.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.UI.Editor.Model/Files/RecycleBin.h"

namespace Ivra::UI::Editor {
namespace {

constexpr Logger logger{"FileChanges"};

/// With paths from the universe's folder.
struct Rename {
  QString From;
  QString To;
  bool Replaces = false;

  static void Fields(auto& field, auto& self) {
    field("From", self.From);
    field("To", self.To);
    field("Replaces", self.Replaces);
  }
};

struct Record {
  std::vector<Rename> Steps;

  static void Fields(auto& field, auto& self) { field("Steps", self.Steps); }
};

FilePath RecordOf(const FilePath& universe) { return universe.Child(RecycleBin::Name).Child(u"renames.json"); }
/// Has a byte for each step that was done.
FilePath CountOf(const FilePath& universe) { return universe.Child(RecycleBin::Name).Child(u"renames.done"); }

}  // namespace

PendingRenames::PendingRenames(FilePath universe, const std::vector<FileStep>& steps) : _universe(std::move(universe)) {
  if (steps.size() < 2) return;
  try {
    Record record;
    for (const FileStep& step : steps)
      record.Steps.push_back(
          {step.From.RelativeTo(_universe).value(), step.To.RelativeTo(_universe).value(), !step.Replaced.IsEmpty()});
    RecycleBin::NewPlace(_universe, {});  // It makes the bin.
    _count.emplace(CountOf(_universe), Disk::OpenFile::Mode::Create);
    _count->Resize(0);
    Disk::OpenFile file(RecordOf(_universe), Disk::OpenFile::Mode::Create);
    file.Resize(0);
    file.WriteAt(0, JsonHelper::Serialize(record));
    file.Flush();
  } catch (const std::exception&) {
    logger.Warn("could not write the renames down", std::current_exception());
  }
}

PendingRenames::~PendingRenames() {
  if (!_count) return;
  RecycleBin::Clear({RecordOf(_universe), CountOf(_universe)});
  RecycleBin::DeleteIfEmpty(_universe);
}

void PendingRenames::CountStep() noexcept {
  try {
    if (_count) _count->Append(".");
  } catch (const std::exception&) {
    logger.Warn("could not count a rename", std::current_exception());
  }
}

void PendingRenames::Finish(const FilePath& universe) {
  const auto count = Disk::Stat(CountOf(universe));
  if (!count || !Disk::Exists(RecordOf(universe))) return;
  const Record record = JsonHelper::Deserialize<Record>(Disk::ReadAll(RecordOf(universe)));
  logger.Info(QString("Finish renames that were interrupted after %1 of %2").arg(count->Size).arg(record.Steps.size()));
  for (const auto& [from, to, replaces] : record.Steps | std::views::drop(count->Size)) {
    // The universe may be a stranger's, and so may its bin.
    const std::optional<FilePath> source = universe.Below(from), target = universe.Below(to);
    if (!source || !target) throw InvalidDataException("A rename leads out of the universe.");
    if (Disk::Exists(*source))  // The last one that was done may not have been counted any more.
      Disk::Move(*source, *target, replaces ? Disk::IfTaken::Replace : Disk::IfTaken::Fail);
  }
}

}  // namespace Ivra::UI::Editor
