#include "Ivra.UI.Editor.Model/Items/RootItemEditor.h"

#include "Ivra.Core.UI/Model/BackgroundHelper.h"
#include "Ivra.Core/Images/ImageService.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Framework/Core/Geometry.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.UI.Editor.Model/Items/ItemEditor.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

namespace Ivra::UI::Editor {

namespace BackgroundHelper = Core::UI::BackgroundHelper;

QString RootItemEditor::Name() const {
  const auto universe = OwningUniverse();
  return universe ? universe->Info()->FriendlyName() : ItemContainerEditorBase::Name();
}

BackgroundType RootItemEditor::BackgroundType() const {
  return BackgroundItem() ? BackgroundType::Item : BackgroundType::MetadataImage;
}

std::shared_ptr<ItemEditor> RootItemEditor::BackgroundItem() const {
  for (const auto& child : ChildEditors())
    if (Core::IsBackground(*child->Item())) return child;
  return nullptr;
}

std::vector<BackgroundImage> RootItemEditor::BackgroundImages() const {
  std::vector<BackgroundImage> images;
  for (const auto& info : Core::DefaultMetadata::Backgrounds)
    if (auto file = GetPreferedMetadataFile(info)) images.push_back({std::move(file), &info});
  return images;
}

std::shared_ptr<IIvraFile> RootItemEditor::GetPreferedBackgroundImageFile(double aspectRatio) const {
  auto file = BackgroundHelper::GetBackgroundImage(
      [this](const Core::MetadataInfo& info) { return GetPreferedMetadataFile(info); }, aspectRatio);
  return file ? file : Resolve<IUIService>()->AppBackground();
}

Task<const Core::BackgroundImageMetadataInfo*> RootItemEditor::GetBackgroundImageFileInfoAsync(
    std::shared_ptr<IIvraFile> file) {
  const auto image = ImageInfo::Of(file);
  if (!image || !co_await image->EnsureSizeLoadedAsync()) co_return nullptr;
  const auto& kind = BackgroundHelper::GetBestBackgroundInfoOrDefault(Framework::GetAspectRatio(*image->Size()));
  co_return GetFileIdentifier(kind, *file) ? &kind : nullptr;
}

const ResourceIdentifier* GetFileIdentifier(const Core::MetadataInfo& kind, const IIvraFile& file) {
  for (const ResourceIdentifier& identifier : kind.ResourceIdentifiers)
    if (ExtensionOf(identifier.NameExtension()).compare(file.FileType(), Qt::CaseInsensitive) == 0) return &identifier;
  return nullptr;
}

}  // namespace Ivra::UI::Editor
