#pragma once
#include <QtQml/qqmlregistration.h>

#include <QQuickItem>

namespace Ivra::Slides {

/// Hears the keys that turn pages, wherever in its window the focus is. It takes none away.
/// While somebody types, the arrows belong to the text, and on a slider to that. Page Up and Page Down do only if that
/// lies in this document: a presenter's clicker has no others. The button on a pen's tail counts too: such a pen is a
/// keyboard that sends Meta+F20, or Meta+F18 when held.
class PagingKeys : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT

 Q_SIGNALS:
  void previous();
  void next();

 private:
  bool eventFilter(QObject* watched, QEvent* event) override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;
};

}  // namespace Ivra::Slides
