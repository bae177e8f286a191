#include "Ivra.UI/Services/Export/ExportHelper.h"

#include <QRegularExpression>

#include "Ivra.Common/Data/ItemLabel.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Tools.h"
#include "Ivra.Sdk/Export/IExportableInstanceContainer.h"
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"
#include "Ivra.Sdk/Export/IPdfExporter.h"
#include "Ivra.Sdk/Items/IImageExtension.h"
#include "Ivra.UI/Services/Render/RenderService.h"

namespace Ivra::UI {
namespace {

constexpr QSizeF DefaultBox{1920, 1920};
constexpr int LongestBaseName = 70;  // In any script, with a number and an extension, it fits a disk's 255 bytes.

template <class Contract>
Contract* pluginOf(const IItemInstance& instance) {
  return dynamic_cast<Contract*>(instance.Item()->ExtensionInfo().Plugin.get());
}

Sdk::IExportableItemPlugin* exporterOf(const IItemInstance& instance) {
  return instance.Item()->CanExportAsFile ? pluginOf<Sdk::IExportableItemPlugin>(instance) : nullptr;
}

/// The picture's file, unless it was given another name. People know their photos by the numbers in front of the names,
/// which aren't shown.
const Resource* photoOf(const IItemInstance& instance) {
  const auto& file = instance.Item()->Resource();
  if (!file || !instance.Item()->Extension<Sdk::IImageExtension>()) return nullptr;
  return file->StoreName.normalized(QString::NormalizationForm_C).endsWith(instance.Name()) ? file.get() : nullptr;
}

/// None without a way to write them into one PDF.
Item::List itemsBehind(const IItemInstance& instance) {
  const auto* const container = pluginOf<Sdk::IExportableInstanceContainer>(instance);
  return container && TryResolve<IPdfExporter>() ? container->GetExportableItems(instance) : Item::List();
}

/// Each item as people have worked on it, on the board or in the favourites; else untouched.
ItemInstances instancesOf(const Item::List& items, const std::shared_ptr<Project>& project) {
  ItemInstances candidates;
  const auto consider = [&](const std::shared_ptr<IItemInstance>& instance) {
    if (std::ranges::find(candidates, instance) == candidates.end()) candidates.push_back(instance);
  };
  if (project) {
    for (const auto& shown : project->AllWorkspaceInstances()) consider(shown->Instance());
    std::ranges::for_each(project->Favorites(), consider);
    for (const auto& favorite : project->Favorites()) std::ranges::for_each(favorite->AllInstances(), consider);
  }

  ItemInstances instances;
  for (const auto& item : items) {
    const size_t before = instances.size();
    std::ranges::copy_if(candidates, std::back_inserter(instances),
                         [&](const auto& candidate) { return candidate->Item() == item; });
    if (instances.size() == before)
      instances.push_back(std::make_shared<ItemInstance>(item, ItemInstanceSetup(), project));
  }
  return instances;
}

}  // namespace

Task<QImage> ExportHelper::RenderPageAsync(InstancePage page, int maxSize) {
  return _renderer->RenderPageAsync(page, {.MaxSize = maxSize, .IncludeAttachedItems = true, .ForExport = true});
}

Task<QImage> ExportHelper::RenderPageAsync(std::shared_ptr<IItemInstance> instance) {
  return _renderer->RenderPageAsync(InstancePage::CurrentOf(instance),
                                    {.IncludeAttachedItems = true, .ForExport = true});
}

Task<PageOverlay> ExportHelper::GetAnnotationAndStickedItemsAsImageAsync(std::shared_ptr<IItemInstancePage> page,
                                                                         QSize size) {
  const auto instance = page ? page->Parent() : nullptr;
  if (!instance) return TaskFromResult(PageOverlay());
  return _renderer->RenderAnnotationAndAttachedItemsToImageAsync({}, {instance, page->Id()}, size);
}

Task<QImage> ExportHelper::AddAnnotationAndStickedItemsToImageAsync(QImage image, InstancePage page) {
  const auto self = shared_from_this();
  if (image.isNull()) co_return QImage();
  const QSize box = DefaultBox.toSize();
  co_return (co_await _renderer->RenderAnnotationAndAttachedItemsToImageAsync(image, page, box)).Picture;
}

Task<> ExportHelper::DefaultExportAsync(std::shared_ptr<IItemInstance> instance, ExportData data,
                                        std::optional<QSize> size, bool png) {
  const QSize box = size.value_or(DefaultBox.toSize());
  const QImage picture =
      co_await RenderPageAsync(InstancePage::CurrentOf(instance), std::max(box.width(), box.height()));
  ThrowIfStopped(data.Progress.CancellationToken);
  if (picture.isNull()) throw Exception(Res::Get("Render.Failed"));
  co_await ToStreamAsync(picture, data.Stream, std::nullopt, png);
}

QSize ExportHelper::GetDefaultExportSize(const std::shared_ptr<IItemInstance>& instance) const {
  return RenderService::GetRenderSize(InstancePage::CurrentOf(instance), DefaultBox).toSize();
}

QString ExportHelper::GetExportExtension(const std::shared_ptr<IItemInstance>& instance) const {
  if (!itemsBehind(*instance).empty()) return "pdf";
  const auto* const exporter = exporterOf(*instance);
  const QString named = exporter ? exporter->GetInstanceExportExtension(*instance) : QString();
  const QString extension = named.toLower().split('.', Qt::SkipEmptyParts).join('.');
  return extension.isEmpty() ? "jpg" : Tools::GetSafeFilename(extension);
}

QString ExportHelper::GetExportFilename(const std::shared_ptr<IItemInstance>& instance) const {
  const QString extension = '.' + GetExportExtension(instance);
  if (const auto* const photo = photoOf(*instance)) {
    const bool isSame = extension.compare(photo->StoreExtension, Qt::CaseInsensitive) == 0;
    return GetSafeName(photo->StoreName, LongestBaseName) + (isSame ? photo->StoreExtension : extension);
  }
  const QString label = Common::LabelOf(*instance);
  const QString name = label.isEmpty() ? instance->Item()->TypeName() + instance->Id() : label;
  return GetSafeName(name, LongestBaseName) + extension;
}

QString ExportHelper::GetSafeName(const QString& name, int maxLength) {
  // Desktops hide what begins with a dot, and Windows takes the others for devices, whatever extension follows.
  static const QRegularExpression special(R"(^(\.|(CON|PRN|AUX|NUL|(COM|LPT)[0-9¹²³]) *(\.|$)))",
                                          QRegularExpression::CaseInsensitiveOption);
  const QString safe = Tools::GetSafeFilename(name, maxLength);
  return special.match(safe).hasMatch() ? '_' + safe : safe;
}

bool ExportHelper::CanBeMerged(const std::shared_ptr<IItemInstance>& instance) const {
  return !pluginOf<Sdk::IExportableInstanceContainer>(*instance) &&
         QStringList{"jpg", "jpeg", "jfif", "png", "pdf"}.contains(GetExportExtension(instance));
}

Task<> ExportHelper::ExportInstanceToFileAsync(std::shared_ptr<IItemInstance> instance, std::shared_ptr<IIvraFile> file,
                                               std::function<void(const QString&)> onSkipped) {
  const auto self = shared_from_this();
  co_await instance->Item()->EnsurePreparedAsync();
  const std::shared_ptr<ByteStream> stream = co_await file->OpenStreamForWriteAsync();
  co_await ExportInstanceAsync(instance, {.Stream = stream, .OnSkipped = onSkipped});
  co_await stream->SetSizeAsync(stream->Position());
  co_await stream->FlushAsync();
}

Task<> ExportHelper::ExportInstanceAsync(std::shared_ptr<IItemInstance> instance, ExportData data) {
  if (const Item::List behind = itemsBehind(*instance); !behind.empty()) {
    ItemInstances all = instancesOf(behind, ItemInstance::From(instance)->OwningProject());
    all.insert(all.begin(), instance);
    return Resolve<IPdfExporter>()->ConcatInstancesToPdfAsync(all, {}, data, shared_from_this());
  }
  if (auto* const exporter = exporterOf(*instance))
    return exporter->ExportInstanceAsync(data, instance, shared_from_this());
  return DefaultExportAsync(instance, data, std::nullopt, /*png=*/false);
}

}  // namespace Ivra::UI
