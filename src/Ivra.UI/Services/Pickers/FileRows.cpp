#include "Ivra.UI/Services/Pickers/FileRows.h"

#include <QLocale>

#include "Ivra.Framework/Core/Text/DateCulture.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::UI {
namespace {

enum Role { Name = Qt::UserRole, Facts, Thumbnail, IsFolder, IsChosen };

QString factsOf(const Disk::Entry& entry) {
  if (entry.IsFolder) return {};
  const QLocale locale = Framework::DateCulture(Res::GetCurrentCulture());
  return locale.toString(entry.Modified(), QLocale::ShortFormat) + " · " +
         locale.formattedDataSize(entry.Size, 1, QLocale::DataSizeTraditionalFormat);
}

/// Read once a row is in sight; the empty source for all but pictures.
PictureSource thumbnailOf(const Disk::Entry& entry) {
  static const QStringList pictures{".jpg", ".jpeg", ".png", ".webp", ".gif", ".bmp"};
  const bool isPicture = !entry.IsFolder && pictures.contains(entry.Path.Extension(), Qt::CaseInsensitive);
  return isPicture ? PictureSource(FileAt(entry.Path)) : PictureSource();
}

}  // namespace

void FileRows::Show(std::vector<Disk::Entry> entries) {
  beginResetModel();
  _entries = std::move(entries);
  _chosen.clear();
  endResetModel();
}

const Disk::Entry* FileRows::At(int index) const {
  return index >= 0 && index < std::ssize(_entries) ? &_entries[index] : nullptr;
}

std::vector<FilePath> FileRows::Chosen() const {
  QList<int> rows = _chosen.values();
  std::ranges::sort(rows);
  std::vector<FilePath> paths;
  for (const int row : rows) paths.push_back(_entries[row].Path);
  return paths;
}

void FileRows::Toggle(int index, bool allowsMany) {
  const bool wasChosen = _chosen.contains(index);
  const QSet<int> before = _chosen;
  if (!allowsMany) _chosen.clear();
  if (wasChosen)
    _chosen.remove(index);
  else
    _chosen.insert(index);
  for (const int row : before + _chosen) Q_EMIT dataChanged(this->index(row), this->index(row), {IsChosen});
}

int FileRows::rowCount(const QModelIndex& parent) const {
  return parent.isValid() ? 0 : static_cast<int>(_entries.size());
}

QVariant FileRows::data(const QModelIndex& index, int role) const {
  const Disk::Entry* const entry = At(index.row());
  if (!entry) return {};
  switch (role) {
    case Name:
      return entry->Path.Name().normalized(QString::NormalizationForm_C);
    case Facts:
      return factsOf(*entry);
    case Thumbnail:
      return QVariant::fromValue(thumbnailOf(*entry));
    case IsFolder:
      return entry->IsFolder;
    case IsChosen:
      return _chosen.contains(index.row());
    default:
      return {};
  }
}

QHash<int, QByteArray> FileRows::roleNames() const {
  return {{Name, "name"}, {Facts, "facts"}, {Thumbnail, "thumbnail"}, {IsFolder, "isFolder"}, {IsChosen, "isChosen"}};
}

}  // namespace Ivra::UI
