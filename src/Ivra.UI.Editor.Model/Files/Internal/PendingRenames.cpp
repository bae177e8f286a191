#include "Ivra.UI.Editor.Model/Files/Internal/PendingRenames.h"

#include "Ivra.Framework/Core/Json/JsonHelper.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.UI.Editor.Model/Files/RecycleBin.h"
#include "Ivra.UI.Editor.Model/Files/StoreNames.h"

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

FilePath RecordOf(const FilePath& bin) { return bin.Child(u"renames.json"); }
/// As long as the number of steps that were done.
FilePath CountOf(const FilePath& bin) { return bin.Child(u"renames.done"); }

void CountIn(Disk::OpenFile& count, size_t step) noexcept {
  try {
    count.WriteAt(static_cast<qint64>(step), ".");
  } catch (const std::exception&) {
    logger.Warn("could not count a rename", std::current_exception());
  }
}

void Perform(const Rename& step, const FilePath& universe) {
  // The universe may be a stranger's, and so may its bin.
  const std::optional<FilePath> source = universe.Below(step.From), target = universe.Below(step.To);
  if (!source || !target) throw InvalidDataException("A rename leads out of the universe.");
  if (Disk::Exists(*source))  // The last one that was done may not have been counted any more.
    Disk::Move(*source, *target, step.Replaces ? Disk::IfTaken::Replace : Disk::IfTaken::Fail);
}

/// "Sales" for "Sales.pdf" and "Sales_meta.txt". A folder's own "_meta.txt" has no item beside it.
QString ItemStemOf(const QString& name, const QStringList& sideFileEndings) {
  for (const QString& ending : sideFileEndings)
    if (name.size() > ending.size() && name.endsWith(ending, Qt::CaseInsensitive)) return name.chopped(ending.size());
  return StemOf(name);
}

/// Whether the steps have left something of ours there.
bool HaveFilled(const FilePath& path, std::ranges::view auto steps) {
  bool isFilled = false;
  for (const Rename& step : steps) isFilled = step.To == path.ToString() || (isFilled && step.From != path.ToString());
  return isFilled;
}

/// Somebody else has the name that comes next: its item gets a free one, with all of its side files.
void GiveWay(std::vector<Rename>& steps, size_t next, const FilePath& universe, const QStringList& sideFileEndings) {
  const auto stemOf = [&](const FilePath& path) { return ItemStemOf(path.Name(), sideFileEndings); };
  const FilePath taken(steps[next].To), folder = taken.Parent();
  const QString stem = stemOf(taken);
  QSet<FilePath> files;
  for (const Rename& step : steps)
    if (const FilePath to(step.To); to.Parent() == folder && Framework::IsSameName(stemOf(to), stem)) files.insert(to);

  int number = 1;
  const auto freed = [&](const FilePath& file) {
    return folder.Child(QString("%1 (%2)%3").arg(stem).arg(number).arg(StoreNames::EndingOf(file.Name(), stem)));
  };
  const auto isTaken = [&](const FilePath& file) { return Disk::Exists(universe.Child(freed(file).ToString())); };
  while (std::ranges::any_of(files, isTaken)) ++number;

  std::vector<Rename> corrections;
  for (const FilePath& file : files) {
    const FilePath now = freed(file);
    if (HaveFilled(file, steps | std::views::take(next))) corrections.push_back({file.ToString(), now.ToString()});
    for (Rename& step : steps | std::views::drop(next))
      for (QString* path : {&step.From, &step.To})
        if (const FilePath before(*path); before.IsWithin(file))
          *path = before == file ? now.ToString() : now.Child(*before.RelativeTo(file)).ToString();
  }
  steps.insert(steps.begin() + static_cast<ptrdiff_t>(next), corrections.begin(), corrections.end());
}

}  // namespace

PendingRenames::PendingRenames(FilePath bin, const std::vector<FileStep>& steps) : _bin(std::move(bin)) {
  if (steps.size() < 2) return;
  try {
    const FilePath universe = _bin.Parent();
    Record record;
    for (const FileStep& step : steps)
      record.Steps.push_back(
          {step.From.RelativeTo(universe).value(), step.To.RelativeTo(universe).value(), !step.Replaced.IsEmpty()});
    RecycleBin::NewPlace(_bin, {});  // It makes the bin.
    _count.emplace(CountOf(_bin), Disk::OpenFile::Mode::Create);
    _count->Resize(0);
    Disk::OpenFile file(RecordOf(_bin), Disk::OpenFile::Mode::Create);
    file.Resize(0);
    file.WriteAt(0, JsonHelper::Serialize(record));
    file.Flush();
  } catch (const std::exception&) {
    logger.Warn("could not write the renames down", std::current_exception());
  }
}

PendingRenames::~PendingRenames() {
  if (!_count) return;
  RecycleBin::Clear({RecordOf(_bin), CountOf(_bin)});
  RecycleBin::DeleteIfEmpty(_bin);
}

void PendingRenames::CountStep() noexcept {
  if (_count) CountIn(*_count, _done++);
}

bool PendingRenames::Finish(const FilePath& bin, const QStringList& sideFileEndings) {
  const auto done = Disk::Stat(CountOf(bin));
  if (!done || !Disk::Exists(RecordOf(bin))) return true;
  const std::optional<Json> json = TryParseJson(QByteArrayView(Disk::ReadAll(RecordOf(bin))));
  if (!json) return true;  // No rename had begun: the record is whole before that.
  auto [steps] = Framework::FromJson<Record>(*json);
  logger.Info(QString("Finish renames that were interrupted after %1 of %2").arg(done->Size).arg(steps.size()));
  Disk::OpenFile count(CountOf(bin), Disk::OpenFile::Mode::Update);
  const auto save = [&] { Disk::WriteSafely(RecordOf(bin), JsonHelper::Serialize(Record{steps})); };
  size_t failures = 0;  // They wait at the end, for the next time.
  for (size_t next = done->Size; next + failures < steps.size();) {
    try {
      Perform(steps[next], bin.Parent());
      CountIn(count, next++);
    } catch (const AlreadyExistsException&) {
      GiveWay(steps, next, bin.Parent(), sideFileEndings);
      save();
    } catch (const std::exception&) {
      logger.Error("could not finish the rename to " + steps[next].To, std::current_exception());
      std::rotate(steps.begin() + static_cast<ptrdiff_t>(next), steps.begin() + static_cast<ptrdiff_t>(next) + 1,
                  steps.end());
      ++failures;
      save();
    }
  }
  return failures == 0;
}

}  // namespace Ivra::UI::Editor
