#pragma once
#include <QQuickItem>
#include <vector>

// Searches along `parentItem`. QObject's own follow ownership instead, and miss what a view or a Repeater has made.
// T is a class of items or an interface.
namespace Ivra::Framework::UI {

/// The item's children. The one that is painted last, and so lies on top, comes first.
std::vector<QQuickItem*> ChildrenFromTheTop(const QQuickItem& item);

/// Whether it is a page of the web. The items in one have no type information: a `dynamic_cast` of them crashes.
bool IsWebPage(const QQuickItem& item);

/// The item itself and all below it that are a T, parents before their children.
template <class T>
std::vector<T*> FindChildrenImplementing(QQuickItem* item) {
  std::vector<T*> found;
  const auto visit = [&found](const auto& self, QQuickItem* current) -> void {
    if (auto* match = dynamic_cast<T*>(current)) found.push_back(match);
    if (IsWebPage(*current)) return;
    for (QQuickItem* child : current->childItems()) self(self, child);
  };
  if (item) visit(visit, item);
  return found;
}

/// The nearest T above the item, or null.
template <class T>
T* FindParent(const QQuickItem* item) {
  for (QQuickItem* parent = item ? item->parentItem() : nullptr; parent; parent = parent->parentItem())
    if (auto* match = dynamic_cast<T*>(parent)) return match;
  return nullptr;
}

/// The topmost T in or at `root` that is visible and enabled under a point of the window, or null.
template <class T>
T* FindElementInHostCoordinatesImplementing(QPointF point, QQuickItem* root) {
  if (!root || !root->isVisible() || !root->isEnabled()) return nullptr;
  const bool isInside = root->contains(root->mapFromScene(point));
  if (root->clip() && !isInside) return nullptr;
  if (!IsWebPage(*root))
    for (QQuickItem* child : ChildrenFromTheTop(*root))
      if (T* match = FindElementInHostCoordinatesImplementing<T>(point, child)) return match;
  return isInside ? dynamic_cast<T*>(root) : nullptr;
}

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::FindChildrenImplementing, Framework::UI::FindElementInHostCoordinatesImplementing,
    Framework::UI::FindParent;
}
