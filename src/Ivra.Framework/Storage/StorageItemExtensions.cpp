#include "Ivra.Framework/Storage/StorageItemExtensions.h"

#include <QRegularExpression>

#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/DiskRefusal.h"
#include "Ivra.Framework/Storage/TextCoding.h"
#include "Ivra.Framework/Storage/Tools.h"

namespace Ivra::Framework {
namespace {

/// The folder that these names lead to, following "." and "..". Null where one of them is missing.
Task<std::shared_ptr<IIvraFolder>> walkAsync(std::shared_ptr<IIvraFolder> folder, QStringList names) {
  for (const QString& name : names) {
    if (!folder) break;
    if (name == "..")
      folder = co_await folder->GetParentFolderAsync();
    else if (name != ".")
      folder = co_await folder->TryGetFolderAsync(name);
  }
  co_return folder;
}

/// "2025 Fair" and "2026 Fair" are two, and a blank in front keeps the digits.
QString keepingItsYear(const QString& name) {
  static const QRegularExpression year(R"(\A(19|20)\d\d\D)");
  return name.contains(year) ? ' ' + name : name;
}

}  // namespace

Task<std::shared_ptr<IIvraFile>> TryGetFileFromRelativePathAsync(std::shared_ptr<IIvraFolder> folder,
                                                                 QString relativePath) {
  QStringList names = SplitPath(relativePath);
  if (names.isEmpty()) throw InvalidOperationException("The path of the file to be found is empty.");
  const QString name = names.takeLast();
  folder = co_await walkAsync(folder, names);
  co_return folder ? co_await folder->TryGetFileAsync(name) : nullptr;
}

Task<std::shared_ptr<IIvraFolder>> TryGetFolderFromRelativePathAsync(std::shared_ptr<IIvraFolder> folder,
                                                                     QString relativePath) {
  try {
    co_return co_await walkAsync(folder, SplitPath(relativePath));
  } catch (const Exception&) {
    co_return nullptr;
  }
}

bool IsFaultOf(const IIvraFile& file, const std::exception_ptr& failure) {
  try {
    std::rethrow_exception(failure);
  } catch (const Disk::DiskRefusal& refusal) {
    return refusal.Path == file.Path();
  } catch (...) {
    return !file.DiskPath() && !IsCancellation(failure);  // A cloud that does not answer.
  }
}

QString GetRelativePathTo(const IIvraStoreItem& root, const IIvraStoreItem& item) {
  return Tools::GetRelativePath(root.Path().ToString(), item.Path().ToString());
}

GroupsAndName GetGroupsAndName(const IIvraStoreItem& item) {
  QString name = item.Name().trimmed();
  while (name.endsWith(',')) name = name.chopped(1).trimmed();
  QStringList groups = name.split(',', Qt::SkipEmptyParts);
  if (groups.size() < 2) return {{}, name};
  name = groups.takeLast();
  for (QString& group : groups)
    group = Tools::GetFriendlyName(keepingItsYear(group.trimmed()), FilePath(group.trimmed()));
  return {groups, name};
}

QString GetFriendlyNameWithoutGroups(const IIvraStoreItem& item, const std::optional<QString>& extension) {
  const QString name = item.Name().contains(',') ? GetGroupsAndName(item).Name : item.Name();
  return name.isEmpty() ? name : Tools::GetFriendlyName(keepingItsYear(name), item.Path(), extension);
}

std::vector<std::pair<QString, QString>> ParseKeyValueLines(const QString& text) {
  std::vector<std::pair<QString, QString>> pairs;
  for (const QString& line : SplitLines(text))
    if (const qsizetype sign = line.indexOf('='); sign > 0 && sign < line.size() - 1)
      pairs.emplace_back(line.left(sign).trimmed(), line.mid(sign + 1).trimmed());
  return pairs;
}

Task<std::vector<std::pair<QString, QString>>> ReadAsKeyValuePairsAsync(std::shared_ptr<IIvraFile> file) {
  co_return ParseKeyValueLines(file ? co_await file->ReadTextAsync() : QString());
}

Task<std::vector<std::optional<QByteArray>>> ReadManyAsync(std::vector<std::shared_ptr<IIvraFile>> files) {
  std::vector<std::optional<FilePath>> paths;
  std::vector<std::pair<size_t, Task<QByteArray>>> others;
  for (const auto& file : files) {
    paths.push_back(file ? file->DiskPath() : std::nullopt);
    if (file && !paths.back()) others.emplace_back(paths.size() - 1, file->ReadBytesAsync());
  }
  const auto first = std::ranges::find_if(paths, &std::optional<FilePath>::has_value);
  const FilePath place = first == paths.end() ? FilePath() : **first;  // They come from one folder, or nearly.
  auto contents = co_await ReadDisk(place, [paths = std::move(paths)] {
    std::vector<std::optional<QByteArray>> read(paths.size());
    for (size_t i = 0; i < paths.size(); ++i) try {
        if (paths[i]) read[i] = Disk::ReadAll(*paths[i]);
      } catch (const IOException&) {
      }
    return read;
  });
  for (const auto& [index, reading] : others) try {
      contents[index] = co_await reading;
    } catch (const Exception&) {
    }
  co_return contents;
}

}  // namespace Ivra::Framework
