#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQuickItem>

namespace Ivra::BasePlugin {

/// Stacks its children, which fill its width, and shrinks them together until they fit its height. It never enlarges
/// them. A child without a height takes no room, whether it is visible or not: a page gets ready while it is hidden.
class OneSideViewbox : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(qreal spacing MEMBER _spacing NOTIFY spacingChanged)

 public:
  explicit OneSideViewbox(QQuickItem* parent = nullptr);

  Q_SIGNAL void spacingChanged();

 private:
  void search();
  bool tryFactor();
  /// What the children need with the current factor.
  qreal neededHeight() const;

  void updatePolish() override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;

  qreal _spacing = 0;
  qreal _factor = 1;
  // Between these the factor is searched for: the largest one that has fitted, and the smallest that has not.
  qreal _fitting = 0;
  qreal _tooLarge = 0;  // 0 before any.
  bool _isSearching = true;
};

}  // namespace Ivra::BasePlugin
