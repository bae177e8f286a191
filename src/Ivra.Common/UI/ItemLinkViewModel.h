#pragma once
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Core/Colors/Theme.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::Core {
class Item;
}

namespace Ivra::Common {

/// What an `ItemLink` shows of an item. Pages derive from it and add what a touch does.
class ItemLinkViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(QString, Subname, subname)
  IVRA_READONLY_PROPERTY(QString, ExtensionIcon, extensionIcon)
  IVRA_READONLY_PROPERTY(Ivra::Framework::Theme, Theme, theme)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Icon, icon)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Preview, preview)
  IVRA_READONLY_PROPERTY(bool, HasIcon, hasIcon)
  /// Whether to show the icon of its kind beside its name: its content may hide what it is.
  IVRA_READONLY_PROPERTY(bool, HasExtensionIcon, hasExtensionIcon)
  /// Whether the preview is to be shown. False while there is an icon, which takes its place.
  IVRA_READONLY_PROPERTY(bool, HasPreview, hasPreview)

 public:
  /// Shows the item's texts at once, and its pictures when they are found. Call it again to refresh them.
  Task<> ShowAsync(std::shared_ptr<Core::Item> item);

 protected:
  /// Fills in the properties from what the item has so far.
  virtual void Present(const Core::Item& item);

 private:
  LatestRun _showing;
};

}  // namespace Ivra::Common

namespace Ivra {
using Common::ItemLinkViewModel;
}
