#pragma once
#include <QHash>
#include <QList>
#include <QUrl>
#include <optional>

namespace Ivra::BasePlugin {

/// Where the views of a page are stored, each with its ink: at the address that led there, whatever address the page
/// gives itself afterwards. Online maps do so at each move. Each call is told which addresses the page's history could
/// go back to, the last one first.
class PagePlaces {
 public:
  /// The page at that address was asked for, and has loaded.
  QUrl OnLoaded(const QUrl& asked, const QUrl& address, const QList<QUrl>& behind);
  /// The page has another address, and has not been loaded anew. Nothing if it shows the same view.
  std::optional<QUrl> OnMoved(const QUrl& address, const QList<QUrl>& behind);

 private:
  struct View {
    QUrl Address;
    QUrl Place;
  };

  QHash<qsizetype, View> _views;  // By how many are behind them.
  QList<QUrl> _behind;
};

}  // namespace Ivra::BasePlugin
