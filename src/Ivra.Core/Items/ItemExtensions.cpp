#include "Ivra.Core/Items/ItemExtensions.h"

#include <QRegularExpression>

#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::Core {
namespace {

constexpr QStringView PublicWebUrlDataKey = u"publicWebUrlDataKey";

void Collect(const Item& item, const std::function<Item::List(const Item&)>& contentOf, Item::List& all) {
  for (auto& child : contentOf(item)) {
    Collect(*child, contentOf, all);
    all.push_back(std::move(child));
  }
}

}  // namespace

Item::List AllItems(const Item& item, const std::function<Item::List(const Item&)>& contentOf) {
  Item::List all;
  Collect(item, contentOf, all);
  return all;
}

QStringList NamesOf(const Item& item) {
  QStringList names{item.Name(), Tools::WithoutNumber(item.Name()).toString()};
  if (item.Resource()) names.prepend(item.Resource()->StoreName);
  names.removeDuplicates();
  return names;
}

bool IsSteering(const QString& fileName) {
  // Some programs add their own to the camera's name: "_DSC0417-2.jpg".
  static const QRegularExpression photo(R"(^_[A-Z0-9_]{3}\d{4}([ (_-].*)?\.(?i:jpe?g|png|webp)$)");
  return fileName.startsWith(DefaultMetadata::MetadataPrefixChar) && !photo.match(fileName).hasMatch();
}

bool IsBackground(const Item& item, const QString& name) { return item.Resource() && item.Resource()->IsNamed(name); }

bool HasBackgroundName(const Item& item) {
  return item.Resource() &&
         item.Resource()->StoreName.startsWith(DefaultMetadata::Background.StoreName(), Qt::CaseInsensitive);
}

QString ReasonOf(const std::exception_ptr& failure) {
  return Framework::Is<FileNotFoundException>(failure) ? Res::Get("Item.FileIsGone") : MessageOf(failure);
}

bool IsExportDisabled(const Item& item) { return item.Metadata().GetValue<bool>("disableExport"); }

std::optional<QString> GetPublicWebUrlDataKey(const Item& item) {
  return item.Metadata().TryGetValue<QString>(PublicWebUrlDataKey);
}

bool HasPublicWebUrlDataKey(const Item& item) { return item.Metadata().HasValue(PublicWebUrlDataKey); }

bool HasPublicWebUrl(const Item& item) { return !item.PublicWebUrl().isEmpty() || HasPublicWebUrlDataKey(item); }

std::optional<QUrl> TryGetPublicWebUrlData(const Item& item, const MetadataContainer* instanceData) {
  if (QUrl own = item.PublicWebUrl(); !own.isEmpty()) return own;
  const std::optional<QString> key = GetPublicWebUrlDataKey(item);
  if (!key || !instanceData) return std::nullopt;
  const QUrl url(instanceData->GetValue<QString>(*key));
  return url.isValid() && !url.isRelative() ? std::optional(url) : std::nullopt;
}

std::optional<QUrl> FindPublicWebUrl(const Sdk::IItemInstance& instance) {
  std::optional<QUrl> address = TryGetPublicWebUrlData(*instance.Item(), &instance.Data());
  if (const auto project = instance.Project(); !address && project)
    address = TryGetPublicWebUrlData(*instance.Item(), &project->Data());
  return address;
}

}  // namespace Ivra::Core
