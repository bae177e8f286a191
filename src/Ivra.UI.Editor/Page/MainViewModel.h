#pragma once
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.UI.Editor/Designer/UniverseDesignerViewModel.h"
#include "Ivra.UI.Editor/Items/ItemSelectionViewModel.h"
#include "Ivra.UI.Editor/Items/ItemsTreeViewModel.h"
#include "Ivra.UI.Editor/Properties/ItemMetadataTextViewModel.h"
#include "Ivra.UI.Editor/Properties/ItemPropertiesViewModel.h"

namespace Ivra::UI::Editor {

/// The page of the universe that is being edited. Only its own way back closes that.
class MainViewModel : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The window makes it.")
  /// Whether its panes lie on paper, as the desktop's look suggests, or on dark ground.
  IVRA_READONLY_PROPERTY(bool, IsLight, isLight)
  IVRA_READONLY_PROPERTY(QString, Name, name)
  // All panes are null until the universe was read.
  IVRA_READONLY_PROPERTY(bool, IsLoaded, isLoaded, false)
  IVRA_READONLY_PROPERTY(bool, HasFailed, hasFailed, false)
  Q_PROPERTY(Ivra::UI::Editor::ItemCommands* commands READ Commands CONSTANT)
  Q_PROPERTY(Ivra::UI::Editor::ItemsTreeViewModel* tree READ Tree NOTIFY isLoadedChanged)
  Q_PROPERTY(Ivra::UI::Editor::ItemSelectionViewModel* selection READ Selection NOTIFY isLoadedChanged)
  Q_PROPERTY(Ivra::UI::Editor::UniverseDesignerViewModel* designer READ Designer NOTIFY isLoadedChanged)
  Q_PROPERTY(Ivra::UI::Editor::ItemPropertiesViewModel* properties READ Properties NOTIFY isLoadedChanged)
  Q_PROPERTY(Ivra::UI::Editor::ItemMetadataTextViewModel* metadataText READ MetadataText NOTIFY isLoadedChanged)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Editor/Page/MainPage.qml";
  /// Fails if no universe is being edited.
  MainViewModel();

  ItemCommands* Commands() const { return _commands.get(); }
  ItemsTreeViewModel* Tree() const { return _tree.get(); }
  ItemSelectionViewModel* Selection() const { return _selection.get(); }
  UniverseDesignerViewModel* Designer() const { return _designer.get(); }
  ItemPropertiesViewModel* Properties() const { return _properties.get(); }
  ItemMetadataTextViewModel* MetadataText() const { return _metadataText.get(); }

  void OnNavigatedTo() override;
  void OnNavigatedFrom() override;
  Q_INVOKABLE void OnBackRequested() override;
  /// The window waits for what is being written.
  bool OnCloseRequested() override;
  /// So does whatever was opened from outside.
  void OnPageWanted() override;

 private:
  Task<> loadAsync();
  void tellMistakes();

  /// Ends once all that was asked for is written. False where that has failed: the user reads why, and stays.
  Task<bool> finishAsync();
  Task<> closeAsync();
  Task<> leaveAsync();

  bool _isClosing = false;
  bool _isClosed = false;
  std::shared_ptr<UniverseEditor> _universe;
  std::shared_ptr<ItemCommands> _commands;
  Subscription _changing;
  Subscription _selecting;  // Before the panes': text that was typed still belongs to the item selected before.
  Subscription _renaming;
  Subscription _refreshing;
  Subscription _mistakes;  // Their notice, while the page is there.
  QString _toldMistakes;
  std::shared_ptr<ItemsTreeViewModel> _tree;
  std::shared_ptr<ItemSelectionViewModel> _selection;
  std::shared_ptr<UniverseDesignerViewModel> _designer;
  std::shared_ptr<ItemPropertiesViewModel> _properties;
  std::shared_ptr<ItemMetadataTextViewModel> _metadataText;
};

}  // namespace Ivra::UI::Editor
