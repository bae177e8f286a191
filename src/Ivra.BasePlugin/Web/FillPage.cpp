#include "Ivra.BasePlugin/Web/FillPage.h"

#include <QRegularExpression>

#include "Ivra.Framework/Core/Json/JsonText.h"

namespace Ivra::BasePlugin {

QString FillPage(const QString& page, const std::map<QString, Json>& values) {
  QStringList names;
  for (const auto& [name, value] : values) names += QRegularExpression::escape(name);
  const QRegularExpression places(names.join(u'|'));

  QString filled;
  qsizetype end = 0;
  for (auto found = places.globalMatch(page); found.hasNext();) {
    const QRegularExpressionMatch place = found.next();
    filled += page.mid(end, place.capturedStart() - end);
    filled += PrintJsonText(values.at(place.captured())).replace(u'<', QStringLiteral("\\u003c"));
    end = place.capturedEnd();
  }
  return filled + page.mid(end);
}

}  // namespace Ivra::BasePlugin
