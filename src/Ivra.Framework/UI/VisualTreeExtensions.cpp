/*
 * Puts an item's children in the order that a search from the top needs, and recognises web pages.
 */
#include "Ivra.Framework/UI/VisualTreeExtensions.h"

#include "Ivra.Framework/Core/Collections/Sequences.h"

namespace Ivra::Framework::UI {

std::vector<QQuickItem*> ChildrenFromTheTop(const QQuickItem& item) {
  const QList<QQuickItem*> declared = item.childItems();
  // Of siblings with equal z, the later one is painted on top, so it goes first into the sort.
  std::vector<QQuickItem*> children(declared.rbegin(), declared.rend());
  SafeSort(children, [](const QQuickItem* a, const QQuickItem* b) { return b->z() - a->z(); });
  return children;
}

bool IsWebPage(const QQuickItem& item) { return item.inherits("QQuickWebEngineView"); }

}  // namespace Ivra::Framework::UI
