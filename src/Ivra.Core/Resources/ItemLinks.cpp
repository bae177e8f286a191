#include "Ivra.Core/Resources/ItemLinks.h"

namespace Ivra::Core::ItemLinks {

bool IsLink(QStringView name) {
  return name.endsWith(UrlExtension, Qt::CaseInsensitive) || name.endsWith(LinkExtension, Qt::CaseInsensitive);
}

Link Read(const std::vector<std::pair<QString, QString>>& pairs) {
  Link link;
  for (const auto& [spelling, value] : pairs) {
    const QString key = spelling.toLower();
    if (key == u"url" || key == u"uri") link.Target = value;
    if (key == u"name") link.Name = value;
  }
  return link;
}

}  // namespace Ivra::Core::ItemLinks
