#include "Ivra.UI/Services/Shell/SpokenTexts.h"

#include <private/qquickaccessibleattached_p.h>
#include <private/qquicktext_p.h>
#include <QTextDocumentFragment>

namespace Ivra::UI {
namespace {

QQuickAccessibleAttached* factsOf(QQuickItem& item, bool create) {
  return qobject_cast<QQuickAccessibleAttached*>(qmlAttachedPropertiesObject<QQuickAccessibleAttached>(&item, create));
}

QString wordsOf(const QQuickText& text) {
  const bool isPlain = text.textFormat() == QQuickText::PlainText;
  return isPlain ? text.text() : QTextDocumentFragment::fromHtml(text.text()).toPlainText();
}

/// `said` is what the nearest item around it tells of itself.
void describe(QQuickItem& item, const QString& said) {
  if (!item.isVisible()) return;
  QQuickAccessibleAttached* facts = factsOf(item, /*create=*/false);
  const auto* text = qobject_cast<QQuickText*>(&item);
  if (text && (!facts || facts->role() == QAccessible::StaticText)) {
    facts = factsOf(item, /*create=*/true);
    facts->setRole(QAccessible::StaticText);
    facts->setName(wordsOf(*text));
    facts->setIgnored(said.contains(facts->name()));
  }
  const bool speaks = facts && !facts->ignored() && !facts->name().isEmpty();
  const QString around = speaks ? facts->name() + '\n' + facts->description() : said;
  for (QQuickItem* const child : item.childItems()) describe(*child, around);
}

}  // namespace

SpokenTexts::SpokenTexts(QQuickWindow& window) : _window(window) {
  QAccessible::installActivationObserver(this);
  accessibilityActiveChanged(QAccessible::isActive());
}

SpokenTexts::~SpokenTexts() { QAccessible::removeActivationObserver(this); }

/// Texts come and change at any time, but are read only once they are drawn.
void SpokenTexts::accessibilityActiveChanged(bool isActive) {
  disconnect(_following);
  if (isActive)
    _following =
        connect(&_window, &QQuickWindow::afterAnimating, this, [this] { describe(*_window.contentItem(), {}); });
}

}  // namespace Ivra::UI
