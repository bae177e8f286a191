#pragma once
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::UI {

class ItemInstanceViewModel;

/// The page that a board item shows: the view-models of what is attached to it.
class ItemInstancePageViewModel {
 public:
  using Child = std::shared_ptr<ItemInstanceViewModel>;

  explicit ItemInstancePageViewModel(QString id) : _id(std::move(id)) {}

  const QString& Id() const { return _id; }

  const ObservableCollection<Child>& Children() const { return _children; }
  void OnChildAdded(const Child& child);
  void OnChildRemoved(const Child& child) { _children.Remove(child); }

  /// Puts the children into their closing state, and takes them out of it again.
  void OnClosing() const;
  void OnClosingFailed() const;

 private:
  QString _id;
  ObservableCollection<Child> _children;
};

}  // namespace Ivra::UI
