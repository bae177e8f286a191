#include "Ivra.Core/Images/Thumbnails.h"

#include <ranges>

#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"
#include "Ivra.Framework/Storage/Tools.h"

namespace Ivra::Core {
namespace {

constexpr Logger logger{"Thumbnails"};

using Files = std::vector<std::shared_ptr<IIvraFile>>;
using Folders = std::vector<std::shared_ptr<IIvraFolder>>;

std::shared_ptr<ImageInfo> Find(const Files& files, const QString& prefix, const MetadataInfo& role) {
  for (const auto& file : files)
    if (const QString name = file->Name(); name.startsWith(prefix + u'_', Qt::CaseInsensitive))
      for (const ResourceIdentifier& identifier : role.ResourceIdentifiers)
        if (name.compare(prefix + identifier.MetadataExtension(), Qt::CaseInsensitive) == 0) return ImageInfo::Of(file);
  return nullptr;
}

Thumbnails Among(const Files& files, const QString& prefix) {
  return {Find(files, prefix, DefaultMetadata::Preview), Find(files, prefix, DefaultMetadata::Icon)};
}

bool IsEmpty(const Thumbnails& thumbnails) { return thumbnails.MainThumbnailType() == ThumbnailType::None; }

Task<Thumbnails> BorrowAsync(QString group, Folders universes, QMap<QString, Thumbnails> known) {
  for (const auto& universe : universes) {
    if (!universe->Name().contains(group)) continue;
    const QStringList groups = GetGroupsAndName(*universe).Groups;
    if (const qsizetype place = groups.indexOf(group); place >= 0)
      for (const QString& subgroup : groups.mid(place + 1))
        if (known.contains(subgroup)) co_return known.value(subgroup);
    if (Thumbnails own = co_await Thumbnails::CreateAsync(universe); !IsEmpty(own)) co_return own;
  }
  co_return {};
}

}  // namespace

ThumbnailType Thumbnails::MainThumbnailType() const {
  return Icon ? ThumbnailType::Icon : Preview ? ThumbnailType::Preview : ThumbnailType::None;
}

QString Thumbnails::ToString() const {
  return Icon ? "Icon " + Icon->ToString() : Preview ? "Preview " + Preview->ToString() : "None ";
}

Task<Thumbnails> Thumbnails::CreateAsync(std::shared_ptr<IIvraFolder> universe) {
  try {
    if (universe) co_return Among(co_await universe->GetFilesAsync(), {});
  } catch (const OperationCanceledException&) {
  } catch (const std::exception&) {
    logger.Error("failed to read previews for universe " + universe->Path().ToString(), std::current_exception());
  }
  co_return {};
}

Task<QMap<QString, Thumbnails>> Thumbnails::GetAllThumbailsAsync(std::shared_ptr<IIvraFolder> root,
                                                                 QStringList groups) {
  QMap<QString, Thumbnails> all;
  try {
    const Files files = co_await root->GetFilesAsync();
    std::optional<Folders> universes;
    for (const QString& group : groups | std::views::reverse) {
      Thumbnails thumbnails = Among(files, group);
      if (IsEmpty(thumbnails)) thumbnails = Among(files, Tools::WithoutNumber(group).toString());  // Without its year.
      if (IsEmpty(thumbnails)) {
        if (!universes) universes = co_await root->GetFoldersAsync();
        thumbnails = co_await BorrowAsync(group, *universes, all);
      }
      all.insert(group, thumbnails);
    }
  } catch (const OperationCanceledException&) {
  } catch (const std::exception&) {
    logger.Error("failed to read previews for universe", std::current_exception());
  }
  co_return all;
}

}  // namespace Ivra::Core
