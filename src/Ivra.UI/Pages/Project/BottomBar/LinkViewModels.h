#pragma once
#include "Ivra.Common/UI/ItemLinkViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Sdk/Project/IItemInstance.h"
#include "Ivra.Sdk/Project/ItemInstanceShowSource.h"

class QQuickItem;

// The tiles of the bottom bar. Their commands take the element that was pressed, out of which an item grows.
namespace Ivra::UI {

/// Puts an item on the board.
class BarLinkViewModel : public Ivra::Common::ItemLinkViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The bottom bar makes it.")
  IVRA_COMMAND(ShowCommand, showCommand)
  /// Null for one that cannot leave its list.
  Q_PROPERTY(Ivra::Framework::UI::RelayCommand* removeCommand READ RemoveCommand CONSTANT)

 public:
  BarLinkViewModel(std::shared_ptr<Core::Item> item, std::optional<Framework::Theme> theme);

  virtual RelayCommand* RemoveCommand() { return nullptr; }
  /// Its tile has come into view: only now are its pictures looked for.
  Q_INVOKABLE void OnLoaded();

 Q_SIGNALS:
  /// With what the user is told.
  void removalRefused(const QString& warningMessage);

 protected:
  virtual Task<> LoadAsync() { return ShowAsync(LinkedItem); }
  virtual void Show(ItemInstanceShowSource from);
  void Present(const Core::Item& item) override;
  void SetLabels(const QString& name, const QString& subname);

  const std::shared_ptr<Core::Item> LinkedItem;

 private:
  std::optional<Framework::Theme> _ownTheme;
};

/// It cannot be removed from the project while the board shows it. What the audience has sent is asked about.
class ImportedItemLinkViewModel final : public BarLinkViewModel {
 public:
  explicit ImportedItemLinkViewModel(std::shared_ptr<Core::Item> item) : BarLinkViewModel(std::move(item), {}) {}
  RelayCommand* RemoveCommand() override;

 private:
  Task<> removeAsync(const QQuickItem* button);
};

/// An instance in the history or among the favourites. Notes, sheets and whatever has no preview show a thumbnail.
class ItemInstanceLinkViewModel final : public BarLinkViewModel {
 public:
  /// `list` is `History` or `Favorites`.
  ItemInstanceLinkViewModel(std::shared_ptr<IItemInstance> instance, InitialStateSource list);
  RelayCommand* RemoveCommand() override;

 private:
  Task<> LoadAsync() override;
  void Show(ItemInstanceShowSource from) override;
  void Present(const Core::Item& item) override;
  Task<> removeFromHistoryAsync();
  bool wantsThumbnail() const;
  Task<> loadThumbnailAsync();

  const std::shared_ptr<IItemInstance> _instance;
  const InitialStateSource _list;
  PictureSource _thumbnail;
  AsyncInitializer _thumbnailLoader{[this] { return loadThumbnailAsync(); }};
};

}  // namespace Ivra::UI
