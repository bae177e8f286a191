/*
 * Turns a project into a tree of records: its item instances, their pages, and the instances
 * attached to those pages. instanceAsync() and pageAsync() call each other down the tree and
 * gather their children with WhenAll, while one shared Export carries what they have in common.
 * ThumbnailUrl, SourceUrl and BackgroundPath stay unset here; ForEachInstance() lets a caller go
 * through the finished tree and change its records.
 */
#include "Ivra.WebVisualizerPlugin/Package/ExportState.h"

#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"
#include "Ivra.Framework/Storage/Tools.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Board/BoardTransform.h"
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"

namespace Ivra::WebVisualizerPlugin {
namespace {

/// What all records of one state are made with.
struct Export {
  std::shared_ptr<IExportHelper> Helper;
  WebVisualizerConfig Config;
  // One slice serves the whole tree: instanceAsync() awaits it before it makes a record.
  TimeSlice Slice;
};
using SharedExport = std::shared_ptr<Export>;

// Turns empty text into a missing value, so that its key is left out of the file.
std::optional<QString> textOf(const QString& text) { return text.isEmpty() ? std::nullopt : std::optional(text); }

// The mail's subject stands in only where the project has neither a name nor a universe; it can be
// missing itself.
std::optional<QString> nameOf(const IProject& project, const SharingInfo& sharing) {
  if (!project.Name().isEmpty()) return project.Name();
  const auto& universe = project.UniverseInfo();
  return universe->IsEmpty() ? sharing.Subject : universe->FriendlyName();
}

/// Only what leaves in a format of its own has a name.
std::optional<QString> fileNameOf(const std::shared_ptr<IItemInstance>& instance, const IExportHelper& helper) {
  const Item& item = *instance->Item();
  const auto plugin = std::dynamic_pointer_cast<Sdk::IExportableItemPlugin>(item.ExtensionInfo().Plugin);
  if (!plugin || item.Name().isEmpty()) return std::nullopt;
  // The plugin's own extension goes first, and the helper is asked only if that is empty.
  QString extension = plugin->GetInstanceExportExtension(*instance);
  if (extension.isEmpty()) extension = helper.GetExportExtension(instance);
  // The dot is added again below, so ".pdf" and "pdf" both turn "Plan" into "Plan.pdf".
  if (extension.startsWith('.')) extension.remove(0, 1);
  return Framework::Tools::GetSafeFilename(item.Name(), static_cast<int>(item.Name().size())) + '.' + extension;
}

// Takes its pointers by value, as the other coroutines here do: they live in the coroutine, where
// a reference could dangle after a wait.
Task<ExportItemReferenceData> referenceAsync(SharedExport shared, std::shared_ptr<IItemInstance> instance) {
  const std::shared_ptr<Item> item = instance->Item();
  ExportItemReferenceData reference{.RelativePath = item->Id(),
                                    .TypeId = item->TypeId(),
                                    .RelativeOrigin = static_cast<int>(item->RelativeOrigin().Type),
                                    .PublicWebUrl = PublicAddressOf(*instance)};
  // Parent and metadata are written only for an item that is placed relative to a plugin.
  if (item->RelativeOrigin().Type == ItemRelativeOriginType::Plugin) {
    if (const auto parent = item->Parent()) reference.ParentRelativePath = parent->Id();
    reference.Metadata = instance->Data().GetInternalStore();
  }
  // Without an online file WebUrl stays missing. An item that cannot be exported is not even asked
  // for one.
  if (const auto file = item->CanExport() ? OnlineFileOf(*item, shared->Config) : nullptr)
    reference.WebUrl = (co_await file->GetAuthenticatedDownloadUriAsync()).toString(QUrl::FullyEncoded);
  co_return reference;
}

// Declared ahead because pageAsync() needs it and is itself needed by its body.
Task<ExportItemInstanceData> instanceAsync(SharedExport shared, std::shared_ptr<IItemInstance> instance, int order);

Task<ExportItemInstancePageData> pageAsync(SharedExport shared, std::shared_ptr<IItemInstancePage> page) {
  ExportItemInstancePageData record{.Id = page->Id()};
  const ItemInstances attached = page->Instances();
  std::vector<Task<ExportItemInstanceData>> records;
  // The order is the place among all attached instances, including those skipped: if the second of
  // three cannot be exported, the others get 0 and 2.
  for (int i = 0; i < std::ssize(attached); ++i)
    if (attached[i]->Item()->CanExport()) records.push_back(instanceAsync(shared, attached[i], i));
  if (!page->Data().IsEmpty()) record.Data = page->Data().GetInternalStore();
  record.Annotations = textOf(co_await page->Annotation()->EnsureSerializedAsync());
  // If instances are attached but none can be exported, this is an empty list, not a missing one.
  if (!attached.empty()) record.Instances = co_await WhenAll(std::move(records));
  co_return record;
}

Task<ExportItemInstanceData> instanceAsync(SharedExport shared, std::shared_ptr<IItemInstance> instance, int order) {
  co_await shared->Slice.GiveWayAsync();
  const Item& item = *instance->Item();
  ExportItemInstanceData record{.Id = instance->Id(),
                                .NaturalOrder = order,
                                .ZIndex = instance->Data().TryGetValue<QString>(Sdk::BoardTransform::ZIndexKey),
                                .Position = instance->Data().TryGetValue<QString>(Sdk::BoardTransform::PositionKey),
                                .HasRoundedCorner = !item.NoRoundedCorner,
                                .FileName = fileNameOf(instance, *shared->Helper)};
  // A missing page id tells that the instance is on its item's default page, or that its id is
  // empty.
  if (instance->CurrentPageId() != item.DefaultPageId) record.CurrentPageId = textOf(instance->CurrentPageId());

  std::vector<Task<ExportItemInstancePageData>> pages;
  // Empty pages are left out, and if no page remains, Pages stays missing.
  for (const auto& page : instance->Pages())
    if (!page->IsEmpty()) pages.push_back(pageAsync(shared, page));
  const Task<ExportItemReferenceData> reference = referenceAsync(shared, instance);
  if (!pages.empty()) record.Pages = co_await WhenAll(std::move(pages));
  record.ReferenceData = co_await reference;
  co_return record;
}

}  // namespace

// Instances at the top take their order from their index in the context's list. If there are none,
// Instances stays missing.
Task<ExportProjectStateData> CreateExportProjectStateDataAsync(std::shared_ptr<IExportContext> context,
                                                               WebVisualizerConfig config, SharingInfo sharing) {
  const auto info = context->Info();
  ExportProjectStateData state{
      .Name = nameOf(*info->Project, sharing),
      .Theme = {info->Project->Theme()},
      .SharingFavorites = info->FavoriteItemsSharing,
      .ServerSettings = config.ServerSettings,
      .SharingInfo = sharing,
  };
  const auto shared = std::make_shared<Export>(context->ExportHelper(), config);
  std::vector<Task<ExportItemInstanceData>> records;
  for (int i = 0; i < std::ssize(info->ItemInstances); ++i)
    records.push_back(instanceAsync(shared, info->ItemInstances[i], i));
  if (!records.empty()) state.Instances = co_await WhenAll(std::move(records));
  co_return state;
}

// If A has a page that holds B, and C follows A, the visits go A, B, C. Pages is read after the
// visit, so the walk follows what `visit` changes there.
void ForEachInstance(std::optional<std::vector<ExportItemInstanceData>>& instances,
                     const std::function<void(ExportItemInstanceData&)>& visit) {
  if (!instances) return;
  for (ExportItemInstanceData& instance : *instances) {
    visit(instance);
    if (!instance.Pages) continue;
    for (ExportItemInstancePageData& page : *instance.Pages) ForEachInstance(page.Instances, visit);
  }
}

// A current page id that starts with "http", in any case, is itself the address and wins over the
// item's. An address that comes out empty counts as missing.
std::optional<QString> PublicAddressOf(const IItemInstance& instance) {
  if (instance.CurrentPageId().startsWith("http", Qt::CaseInsensitive)) return instance.CurrentPageId();
  const std::optional<QUrl> address = Core::FindPublicWebUrl(instance);
  return address ? textOf(address->toString(QUrl::FullyEncoded)) : std::nullopt;
}

// Null if the configuration turns such downloads off, if the item has no resource, or if its store
// item is no cloud file or cannot give such an address.
std::shared_ptr<Framework::IIvraCloudFile> OnlineFileOf(const Core::Item& item, const WebVisualizerConfig& config) {
  if (config.DisableAuthenticatedDownload || !item.Resource()) return nullptr;
  const auto file = std::dynamic_pointer_cast<Framework::IIvraCloudFile>(item.Resource()->StoreItem);
  return file && file->CanProvideAuthenticatedDownloadUri() ? file : nullptr;
}

}  // namespace Ivra::WebVisualizerPlugin
