#pragma once
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.Sdk/Export/IExportService.h"
#include "Ivra.Sdk/Project/IProject.h"
#include "Ivra.UI/Pages/Project/Share/ShareDialog.h"

namespace Ivra::UI {

/// An instance that may be shared, or without one the picture of the whole board.
class ShareItemInstanceViewModel final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The share dialog makes it.")
  IVRA_READONLY_PROPERTY(QString, Name, name)
  /// How many leave with it, as "3,000 pages". Empty where it is no document.
  IVRA_READONLY_PROPERTY(QString, Pages, pages)
  IVRA_PROPERTY(Ivra::Framework::PictureSource, Thumbnail, thumbnail)
  IVRA_PROPERTY(bool, IsSelected, isSelected, true)

 public:
  explicit ShareItemInstanceViewModel(std::shared_ptr<IItemInstance> instance);

  const std::shared_ptr<IItemInstance> Model;
};

/// One tab of the dialog.
class ShareList final : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The share dialog makes it.")
  IVRA_READONLY_PROPERTY(QString, Title, title)
  IVRA_LIST(entries)

 public:
  /// What cannot be exported gives its place to what is attached to it.
  ShareList(ShareMode mode, const ItemInstances& instances);

  const ShareMode Mode;
  std::vector<std::shared_ptr<ShareItemInstanceViewModel>> Entries() const { return _entries.Snapshot(); }

 private:
  void add(const ItemInstances& instances);

  ViewModelList<ShareItemInstanceViewModel> _entries;
};

/// The share dialog's first page: what is shared, and with which target.
class ShareSelectionViewModel final : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The share dialog makes it.")
  IVRA_LIST(lists)
  IVRA_PROPERTY(Ivra::UI::ShareList*, ActiveList, activeList, nullptr)
  IVRA_COMPUTED_PROPERTY(bool, HasSelection, hasSelection)
  Q_PROPERTY(bool areAllSelected READ AreAllSelected NOTIFY hasSelectionChanged)
  /// Each with its `icon`, `name` and `description`.
  IVRA_READONLY_PROPERTY(QVariantList, ExportTargets, exportTargets)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Project/Share/ShareSelectionView.qml";

  ShareSelectionViewModel(std::shared_ptr<IProject> project, ShareMode mode, const ItemInstances& instances);

  void OnNavigatedTo() override;
  void OnNavigatedFrom() override { _drawing.Stop(); }  // What leaves is drawn, too.
  void Cleanup() override { _drawing.Stop(); }

  ShareMode SelectedShareMode() const { return ActiveList()->Mode; }
  ItemInstances SelectedInstances() const;
  bool IsProjectThumbnailSelected() const;
  void Deselect(const std::shared_ptr<IItemInstance>& instance);
  bool AreAllSelected() const;
  Q_INVOKABLE void SelectAll(bool areSelected);

  Q_INVOKABLE void ChooseTarget(int index);
  Event<std::shared_ptr<IExportTarget>> TargetChosen;

 private:
  void add(ShareMode mode, const ItemInstances& instances);
  /// Entries show their item's picture until their own is drawn.
  void loadThumbnails();

  const std::shared_ptr<IProject> _project;
  ViewModelList<ShareList> _lists;
  IExportService::Targets _targets;
  LatestRun _drawing;
  Subscriptions _subscriptions;
};

}  // namespace Ivra::UI
