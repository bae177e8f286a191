#include "Ivra.BasePlugin/Web/Internal/PagePlaces.h"

namespace Ivra::BasePlugin {

QUrl PagePlaces::OnLoaded(const QUrl& asked, const QUrl& address, const QList<QUrl>& behind) {
  const View known = _views.value(behind.size());
  const bool isReturn = behind.size() <= _behind.size() && known.Address == asked;
  const QUrl place = isReturn ? known.Place : asked;
  _views[behind.size()] = {address, place};
  _behind = behind;
  return place;
}

std::optional<QUrl> PagePlaces::OnMoved(const QUrl& address, const QList<QUrl>& behind) {
  if (behind != _behind) return OnLoaded(address, address, behind);
  _views[behind.size()].Address = address;
  return std::nullopt;
}

}  // namespace Ivra::BasePlugin
