#include "Ivra.BasePlugin/Web/FillPage.h"

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Text/Interpolate.h"

namespace Ivra::BasePlugin {

QString FillPage(const QString& page, const std::map<QString, Json>& values) {
  QStringList names;
  for (const auto& [name, value] : values) names += QRegularExpression::escape(name);
  return Framework::ReplaceMatches(
      page, QRegularExpression(names.join(u'|')), [&](const QRegularExpressionMatch& place) {
        return PrintJsonText(values.at(place.captured())).replace(u'<', QStringLiteral("\\u003c"));
      });
}

}  // namespace Ivra::BasePlugin
