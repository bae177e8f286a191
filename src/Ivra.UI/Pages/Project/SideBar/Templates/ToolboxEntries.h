#pragma once
#include <QQuickItem>

#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::UI {

/// What a tile of the toolbox stands for. Whatever is left empty is the item's own.
struct ToolboxEntry {
  std::shared_ptr<Core::Item> TemplateItem;
  /// What each new instance begins with.
  JsonObject InitialData;
  QString Name;
  PictureSource Preview;
  /// Stands in for a picture.
  QColor RoundColor;
};

/// A tile that puts a new instance on the board at each press.
class CreateTemplateActionViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The templates panel makes it.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Preview, preview)
  IVRA_READONLY_PROPERTY(QString, UIMask, uiMask)
  IVRA_READONLY_PROPERTY(QColor, RoundColor, roundColor)
  /// The longest edge of its picture.
  IVRA_READONLY_PROPERTY(int, MaxSize, maxSize)
  /// Takes the tile, out of which the instance grows.
  IVRA_COMMAND(ActionCommand, actionCommand)

 public:
  explicit CreateTemplateActionViewModel(ToolboxEntry entry);

  /// For when its tile is first shown.
  Q_INVOKABLE void LoadPreview();

 private:
  Task<> initPreviewAsync();

  const ToolboxEntry _entry;
};

class ActionGroupViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The templates panel makes it.")
  IVRA_READONLY_PROPERTY(QString, Key, key)
  /// A folder's own picture takes the glyph's place.
  IVRA_READONLY_PROPERTY(QString, Glyph, glyph)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Icon, icon)
  IVRA_READONLY_PROPERTY(bool, IsExpanded, isExpanded, true)
  IVRA_LIST(actions)
  IVRA_COMMAND(ExpandCommand, expandCommand)

 public:
  ActionGroupViewModel(const QString& key, const QString& glyph, const std::vector<ToolboxEntry>& entries);

  /// It stands for that toolbox folder, which says whether it begins open and may bring an icon.
  Task<> ShowFolderAsync(std::shared_ptr<Core::Item> folder);

  const Framework::UI::ReadOnlyViewModelList<CreateTemplateActionViewModel>& Actions() const { return _actions; }

 private:
  ViewModelList<CreateTemplateActionViewModel> _actions;
};

}  // namespace Ivra::UI
