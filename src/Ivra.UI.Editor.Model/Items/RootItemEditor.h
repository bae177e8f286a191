#pragma once
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.UI.Editor.Model/Items/ItemContainerEditorBase.h"

namespace Ivra::UI::Editor {

enum class BackgroundType { MetadataImage, Item };

struct BackgroundImage {
  std::shared_ptr<IIvraFile> File;
  /// Which screens it is for.
  const Core::BackgroundImageMetadataInfo* Info;
};

/// The editor of the universe's folder. It also looks after what lies behind all boards of the universe.
class RootItemEditor final : public ItemContainerEditorBase {
 public:
  RootItemEditor(std::weak_ptr<UniverseEditor> universe, QString resourceName)
      : ItemContainerEditorBase(std::move(universe), std::move(resourceName)) {}

  /// As the start page calls the universe.
  QString Name() const override;
  QString TypeIcon() const override { return Glyphs::UniverseRoot; }
  std::shared_ptr<ItemEditor> DesignerHost() const override { return nullptr; }

  /// Pictures, unless one of the items is the background.
  Editor::BackgroundType BackgroundType() const;
  /// Null where there is none.
  std::shared_ptr<ItemEditor> BackgroundItem() const;
  std::vector<BackgroundImage> BackgroundImages() const;
  /// The one that suits such a screen best; else the application's own.
  std::shared_ptr<IIvraFile> GetPreferedBackgroundImageFile(double aspectRatio) const;

  /// As which background the picture would serve, by its proportions. Null for what is no picture.
  static Task<const Core::BackgroundImageMetadataInfo*> GetBackgroundImageFileInfoAsync(
      std::shared_ptr<IIvraFile> file);
  /// Replaces the one of that kind, or without a file removes it. Throws for a file of the wrong type.
  Action CreateSetBackgroundImageFileAction(const Core::BackgroundImageMetadataInfo& kind,
                                            std::shared_ptr<IIvraFile> file);
};

/// The kind's identifier for files of that type, or null.
const ResourceIdentifier* GetFileIdentifier(const Core::MetadataInfo& kind, const IIvraFile& file);

}  // namespace Ivra::UI::Editor
