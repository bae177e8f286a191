#pragma once
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

namespace Ivra::UI {

class ItemInstanceViewModel;

/// The page that a board item shows: its ink, and the view-models of what is attached to it.
class ItemInstancePageViewModel {
 public:
  using Child = std::shared_ptr<ItemInstanceViewModel>;

  /// Of the instance's current page.
  explicit ItemInstancePageViewModel(std::shared_ptr<IItemInstance> instance);

  const QString& Id() const { return _id; }
  /// Creates the page where there is none yet, which is a change of the project.
  std::shared_ptr<Ink::InkAnnotation> Annotation() const;

  const ObservableCollection<Child>& Children() const { return _children; }
  void OnChildAdded(const Child& child);
  void OnChildRemoved(const Child& child) { _children.Remove(child); }

  /// Puts the children into their closing state, and takes them out of it again.
  void OnClosing() const;
  void OnClosingFailed() const;

 private:
  std::shared_ptr<IItemInstance> _instance;
  QString _id;
  ObservableCollection<Child> _children;
};

}  // namespace Ivra::UI
