#include "Ivra.CloudPlugins.Core.MS/Graph/SharePointDataMapper.h"

#include <QRegularExpression>
#include <QUrlQuery>

#include "Ivra.CloudPlugins.Core/CloudResult.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"

namespace Ivra::Cloud::Core::MS {
namespace {

constexpr std::array teamsApplicationIds{"1fec8e78-bce4-4aaf-ab1b-5451cc387264", "cc15fd57-2c6c-4117-a88c-83b1d56b4bbe",
                                         "5e3ce6c0-2b1f-4285-8d4b-75ee78787346"};

bool isOfTeams(const DriveItem::Identity& application) {
  return Contains(teamsApplicationIds, application.Id) || application.DisplayName == "Microsoft Teams";
}

QDateTime dateOrFirst(const QDateTime& date) {
  return date.isValid() ? date : QDateTime(QDate(1, 1, 1), QTime(0, 0), Qt::UTC);
}

}  // namespace

CloudItem ToData(const DriveItem& item, const QString& containerId) {
  const auto sizeOf = [&](auto member) {
    for (const auto& facet : {item.Image, item.Video})
      if (facet && (*facet).*member) return *((*facet).*member);
    return 0;
  };
  const auto& playable = item.Video && item.Video->Duration ? item.Video : item.Audio;
  CloudItem data{.Id = item.Id,
                 .Name = item.Name,
                 .LastModifiedDateTime = dateOrFirst(item.LastModifiedDateTime),
                 .CreatedDateTime = dateOrFirst(item.CreatedDateTime),
                 .WebUrl = item.WebUrl,
                 .Size = item.Size.value_or(0),
                 .ImageWidth = sizeOf(&DriveItem::MediaFacet::Width),
                 .ImageHeight = sizeOf(&DriveItem::MediaFacet::Height),
                 .Type = item.File ? CloudStoreItemType::File : CloudStoreItemType::Folder,
                 .IsCreatedByMsTeams = isOfTeams(item.CreatedBy.Application),
                 .ContentTag = item.ETag,
                 .ParentId = item.ParentReference.Id,
                 .FileCacheId = item.SharepointIds.ListItemUniqueId,
                 .Duration = playable ? playable->Duration : std::nullopt,
                 .ContainerId = containerId};
  if (item.Children) {
    data.Children.emplace();
    for (const DriveItem& child : *item.Children) data.Children->push_back(ToData(child, containerId));
  }
  return data;
}

CloudContainer ToData(const Drive& drive, const QString& rootItemId) {
  const QString root = rootItemId.isEmpty() && drive.Root ? drive.Root->Id : rootItemId;
  if (root.isEmpty()) throw CloudException("Invalid drive");
  return {.Id = drive.Id, .Name = drive.Name, .RootItemId = root};
}

CloudItemDelta ToDelta(const DriveItem& item, const QString& containerId) {
  return {ToData(item, containerId), item.Deleted.has_value()};
}

std::vector<CloudItemDelta> ToData(const DriveItemDeltaPage& page, const QString& containerId,
                                   const QString& rootItemId, const std::optional<CloudItem>& root) {
  const QString token = GetDeltaToken(page);
  std::vector<CloudItemDelta> deltas;
  deltas.reserve(page.Value.size() + 1);
  bool isRootSeen = false;
  for (const DriveItem& item : page.Value) {
    CloudItemDelta& delta = deltas.emplace_back(ToDelta(item, containerId));
    if (token.isEmpty() || item.Id != rootItemId) continue;
    isRootSeen = true;
    SetDeltaToken(delta.Item, token);
  }
  if (!isRootSeen && root && !token.isEmpty()) SetDeltaToken(deltas.emplace_back(*root).Item, token);
  return deltas;
}

// The service writes "delta(token='…')", "delta?token=…&…" and "delta?(token='…')".
QString GetDeltaToken(const DriveItemDeltaPage& page) {
  if (page.DeltaLink.isEmpty()) return {};
  static const QRegularExpression quoted(R"(\btoken='([^']*)'\))"), option(R"([?&]token=([^&]*))");
  for (const auto& form : {quoted, option})
    if (const auto match = form.match(page.DeltaLink); match.hasMatch())
      return QUrl::fromPercentEncoding(match.captured(1).toUtf8());
  throw CloudException("The cloud does not tell where its next changes begin.");
}

void SetDeltaToken(CloudItem& item, const QString& token) { item.Metadata[DeltaTokenKey] = token; }

QString GetDeltaToken(const CloudItem& item) { return item.Metadata.value(DeltaTokenKey).toString(); }

}  // namespace Ivra::Cloud::Core::MS
