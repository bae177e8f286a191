#include "Ivra.Slides/Hotspots/OpenLink.h"

#include <QUrlQuery>

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Sdk/Services/ISessionService.h"

namespace Ivra::Slides {
namespace {

constexpr Logger logger{"SlideshowViewModel"};

struct ItemLink {
  std::shared_ptr<Item> Target;
  bool AsksForNewInstance = false;
};

/// "../Prices.pdf?newInstance=true". The look-up cuts an anchor off, so it gets an empty one: names may hold a "#".
ItemLink resolve(const Item& from, const QString& link) {
  const QStringList parts = QUrl::fromPercentEncoding(link.toUtf8()).split('?', Qt::SkipEmptyParts);
  if (parts.isEmpty()) return {};
  return {from.TryFindRelativeItem(parts.first() + '#'),
          parts.size() > 1 && QUrlQuery(parts.last()).queryItemValue("newInstance") == u"true"};
}

ItemLink find(const Item& from, const QString& link) {
  const ItemLink found = resolve(from, link.left(link.lastIndexOf('#')));
  return found.Target ? found : resolve(from, link);  // "C# basics.pdf"
}

/// An item whose pages are no slides stays where it is.
void turnTo(IWorkspaceItemInstance& shown, int index) {
  bool isSlide = false;
  const int current = shown.CurrentPageId().toInt(&isSlide);
  if (isSlide ? current != index : shown.CurrentPageId() == u"slideSelector")
    shown.ChangeCurrentPage(QString::number(index));
}

}  // namespace

std::shared_ptr<Item> FindLinkedItem(const Item& from, const QString& link) { return find(from, link).Target; }

void OpenLink(const IWorkspaceItemInstance& instance, const PoiBase& poi, ItemInstanceShowSource from) {
  const QString& link = poi.ExternalLink;
  if (link.isEmpty()) return;
  logger.Debug("POI: Open " + link);
  const auto session = Resolve<ISessionService>();
  UIActionDetails details = DetailsOf(instance);

  if (const ItemLink found = find(*instance.Item(), link); found.Target) {
    details.ShownItem = DetailsOf(*found.Target).Item;
    logger.UIAction("Poi.Show", details);
    const auto shown = found.AsksForNewInstance ? session->ShowNewItemInstance(found.Target, from)
                                                : session->ShowItem(found.Target, from);
    if (shown && poi.TargetSlideIndex) turnTo(*shown, *poi.TargetSlideIndex);
    return;
  }

  const QUrl address(link);
  if (!IsWebAddress(address)) return logger.Warn(link + " does not seem to be a valid link.");
  logger.Debug("Item not found, opening link");
  details.Properties.emplace_back("Link", link);
  logger.UIAction("Poi.OpenLink", details);
  session->ImportUrl(address, from);
}

}  // namespace Ivra::Slides
