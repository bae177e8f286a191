#pragma once
#include <QStringList>
#include <typeinfo>
#include <vector>

#include "Ivra.Sdk/Items/IItemExtension.h"
#include "Ivra.Sdk/Items/IItemInstanceExtensionView.h"
#include "Ivra.Sdk/Items/ResourceIdentifier.h"
#include "Ivra.Sdk/Plugins/PluginInfo.h"

namespace Ivra::Sdk {

struct ItemExtensionInfo;

/// Declares one kind of item:
///
///     class DicePlugin final : public IItemExtensionPlugin {
///      public:
///       static constexpr auto Id = "Ivra.BasePlugin.Dice.DicePlugin";
///
///       void Initialize(ItemExtensionInfo& kind) override {
///         kind.ItemTypeName = "Dice";
///         kind.Icon = "casino";
///         kind.SetExtension<Dice, DiceViewModel>("qrc:/Ivra/BasePlugin/Dice/DiceView.qml");
///         kind.AddIdentifier(ResourceStoreType::Directory, {"dice"});
///         kind.RegisterStoreMetadata("faces", ResourceStoreType::File, {"faces.png"});
///       }
///     };
///
/// The object lives as long as the program, so it may also implement what serves all items of its kind.
class IItemExtensionPlugin {
 public:
  using Info = ItemExtensionInfo;

  virtual ~IItemExtensionPlugin() = default;
  virtual void Initialize(ItemExtensionInfo& kind) = 0;
};

/// The ids of the kinds that the core itself looks at.
namespace CoreItemExtensionInfos {
/// The kind of the folders that no other kind recognises.
constexpr auto Folder = "Folder";
/// The kind of the items that are never visible.
constexpr auto Hidden = "Hidden";
}  // namespace CoreItemExtensionInfos

/// A kind of item: which files and folders belong to it, what extends its items, and what shows them.
struct ItemExtensionInfo : PluginInfo {
  /// Side files that the kind adds to the vocabulary; an item finds them by `GetFileResource(Name)`.
  struct SideFile {
    QString Name;
    std::vector<ResourceIdentifier> ResourceIdentifiers;
  };

  /// Who declares the kind; null for the kinds of the core.
  std::shared_ptr<IItemExtensionPlugin> Plugin;
  /// What logs call the kind; the id where it is empty. Users read the text "Kind." and this name.
  QString ItemTypeName;
  /// The name of a Material icon, one of `Glyphs`, or path data. Items without one look like folders.
  QString Icon;
  /// "qrc:/Ivra/BasePlugin/Dice/Dice.svg". Empty where an item should show a picture of its content, or none.
  QString Preview;

  std::vector<ResourceIdentifier> ResourceIdentifiers;
  std::vector<SideFile> SideFiles;

  /// The class of the items' extension.
  const std::type_info* Type = nullptr;
  std::function<std::unique_ptr<IItemExtension>()> CreateExtension;

  ViewInfo View;
  ViewInfo EditorPropertiesView;
  /// Draws an item on the universe editor's designer surface; without it, the item's preview stands there.
  ViewInfo EditorDesignerView;

  /// Whether such items may lie in toolboxes, which hold nothing else but folders.
  bool CanBeATemplate = false;
  bool CanImportFromUri = false;
  /// In a folder of this kind only side files count: nothing else in it becomes a resource.
  bool IgnoreChildResources = false;
  /// The universe editor keeps the order of such a folder by numbers in front of the names: "3 - Sales.pdf".
  /// Not for a kind that finds its files by their names.
  bool NumbersChildren = false;

  /// Names the extension of a kind that has no view of its own.
  template <class Extension>
  void SetExtension() {
    Type = &typeid(Extension);
    CreateExtension = [] { return std::make_unique<Extension>(); };
  }

  template <class Extension, std::derived_from<IItemInstanceExtensionView> ViewModel>
  void SetExtension(const QString& viewAddress) {
    SetExtension<Extension>();
    View = ViewInfo::Of<ViewModel>(viewAddress);
  }

  /// A folder identifier "dice" also recognises the packed form of such a folder, a file "….kvdice".
  void AddIdentifier(ResourceStoreType type, const QStringList& patterns);

  void RegisterStoreMetadata(const QString& name, ResourceStoreType type, const QStringList& patterns);
};

}  // namespace Ivra::Sdk
