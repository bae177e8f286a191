#include "Ivra.DynamicsCrmPlugin/CrmSearch/CrmResultViewModel.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

QString TextOf(const DynamicsCrmSdk::Entity& record, const QString& key, const char* fallback) {
  return record.GetAttributeValue<QString>(key.isEmpty() ? QString(fallback) : key.toLower());
}

}  // namespace

CrmResultViewModel::CrmResultViewModel(DynamicsCrmSdk::Entity record, const ResultsDisplay& display)
    : Model(std::move(record)),
      Title(TextOf(Model, display.TitleAttributeKey, "fullname")),
      Field1(TextOf(Model, display.Field1AttributeKey, "emailaddress1")),
      Field2(TextOf(Model, display.Field2AttributeKey, "address1_city")) {}

QString CrmResultViewModel::Details() const {
  QStringList known{Field1, Field2};
  known.removeAll(QString());
  return known.join(u" \u00B7 ");
}

QString CrmResultViewModel::Initials() const {
  QString initials;
  for (const QString& word : Title.split(' ', Qt::SkipEmptyParts).mid(0, 2))
    initials += word.left(word.front().isHighSurrogate() ? 2 : 1).toUpper();
  return initials;
}

}  // namespace Ivra::DynamicsCrmPlugin
