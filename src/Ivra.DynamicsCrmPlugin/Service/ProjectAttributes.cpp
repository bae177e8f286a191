/*
 * Translates between the CRM's typed values and the JSON in a project's data. `ToProjectValue`
 * stores what JSON cannot express as an object with its type, the value and a copy of it. On the
 * way back `FromProjectValue` lets `ReadTyped` compare the two, since users may have typed
 * something else in between, and falls back to the plain value. `UpdateEntityFromProjectData` does
 * this for each mapping and fills a record with the results.
 */
#include "Ivra.DynamicsCrmPlugin/Service/ProjectAttributes.h"

#include <QRegularExpression>

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

using namespace DynamicsCrmSdk;

// The members of stored objects, and the types that they tell.
constexpr auto Type = "type", Value = "value", Id = "id", LogicalName = "logicalName";
/// A copy of the value, which tells whether somebody has typed another one since.
constexpr auto Original = "original";
constexpr auto OfMoney = "Money", OfOption = "OptionSetValue", OfReference = "EntityReference", OfDecimal = "decimal",
               OfTime = "dateTime", OfId = "guid";

// Text is read as people write amounts, by `ParseAmount`; numbers need no such guess.
std::optional<Decimal> AmountOf(const Json& value) {
  if (value.AsString()) return ParseAmount(*value.AsString());
  if (value.AsInteger()) return Decimal(*value.AsInteger());
  return value.AsDouble() ? Decimal::FromDouble(*value.AsDouble()) : std::nullopt;
}

/// Nothing for an object of somebody else's, and for what can no longer be of its type.
std::optional<AttributeValue> ReadTyped(const Json& object) {
  const QString type = object[Type].ToText();
  const Json& value = object[Value];
  const bool isOriginal = value == object[Original];
  if (type == OfMoney || type == OfDecimal) {
    // An untouched value is in the form that `ToProjectValue` wrote and must not be read by the
    // user's language. Where dots separate groups, `ParseAmount` would turn an original "1.250"
    // into 1250.
    const auto amount = isOriginal ? Decimal::Parse(value.ToText()) : AmountOf(value);
    if (!amount) return std::nullopt;
    return type == OfMoney ? AttributeValue(Money{*amount}) : AttributeValue(*amount);
  }
  // The ID belongs to the original name. Once somebody has typed another name it would point to
  // the wrong record, so the new name goes on as plain text.
  if (type == OfReference && isOriginal)
    return EntityReference{.Id = TryFromJson<QUuid>(object[Id]).value_or(QUuid()),
                           .LogicalName = object[LogicalName].ToText(),
                           .Name = value.ToText()};
  if (type == OfOption)
    if (const auto option = TryFromJson<qint32>(value)) return OptionSetValue{*option};
  if (type == OfTime)
    if (const auto time = TryFromJson<QDateTime>(value)) return AttributeValue(*time);
  if (type == OfId)
    if (const auto id = TryFromJson<QUuid>(value)) return AttributeValue(*id);
  return std::nullopt;
}

}  // namespace

Json ToProjectValue(const AttributeValue& value) {
  // Value and original start out equal; a later difference is the sign of an edit.
  const auto typed = [](const char* type, const Json& plain) {
    return JsonObject{{Type, type}, {Value, plain}, {Original, plain}};
  };
  if (const auto* text = value.As<QString>()) return text->isEmpty() ? Json() : Json(*text);
  if (const auto* flag = value.As<bool>()) return *flag;
  if (const auto* number = value.As<qint32>()) return *number;
  if (const auto* number = value.As<qint64>()) return *number;
  if (const auto* number = value.As<double>()) return *number;
  // Decimals and money are stored as text, so their digits do not pass through a binary
  // floating-point number.
  if (const auto* number = value.As<Decimal>()) return typed(OfDecimal, number->ToString());
  if (const auto* money = value.As<Money>()) return typed(OfMoney, money->Value.ToString());
  if (const auto* option = value.As<OptionSetValue>()) return typed(OfOption, option->Value);
  if (const auto* time = value.As<QDateTime>()) return typed(OfTime, ToJson(*time));
  if (const auto* id = value.As<QUuid>()) return typed(OfId, ToJson(*id));
  // An alias is stored as the value inside it, so the alias itself does not come back.
  if (const auto* aliased = value.As<AliasedValue>()) return ToProjectValue(*aliased->Value);
  if (const auto* reference = value.As<EntityReference>()) {
    JsonObject object = typed(OfReference, reference->Name);
    object.Set(Id, ToJson(reference->Id));
    object.Set(LogicalName, reference->LogicalName);
    return object;
  }
  return {};
}

AttributeValue FromProjectValue(const Json& value, const QString& crmValueType) {
  if (value.AsObject()) {
    const auto typed = ReadTyped(value);
    // What `ReadTyped` rejects is read again by its bare value. An option for which somebody has
    // typed a word thus becomes text.
    return typed ? *typed : FromProjectValue(value[Value], crmValueType);
  }
  // The mapping's type makes money even of a plain "12,50". Text that is no amount goes on to the
  // cases below.
  if (crmValueType.compare("money", Qt::CaseInsensitive) == 0)
    if (const auto amount = AmountOf(value)) return Money{*amount};
  if (value.IsNull()) return {};
  if (value.AsBool()) return *value.AsBool();
  // A larger integer does not fit and goes on as text: 3000000000 is beyond the 32-bit limit of
  // 2147483647.
  if (value.AsInteger() && std::in_range<qint32>(*value.AsInteger())) return static_cast<qint32>(*value.AsInteger());
  if (!value.AsArray()) return value.ToText();
  QStringList texts;
  for (const Json& each : *value.AsArray()) texts << each.ToText();
  return texts.join(", ");
}

// Removes the signs that separate groups, then takes the one that is left as the decimal point.
// "1,234.56" loses its comma, and "1.234,56" its dot; both give 1234.56. A lone "1,234" is 1234
// where the language groups by commas, and 1.234 elsewhere.
std::optional<Decimal> ParseAmount(const QString& text) {
  QString plain;
  std::ranges::copy_if(text, std::back_inserter(plain), [](QChar c) { return !c.isSpace(); });
  const QString groups = Res::GetCurrentCulture().groupSeparator();
  for (const QChar sign : {u',', u'.'}) {
    const QChar other = sign == u',' ? u'.' : u',';
    // Before two signs of a kind, before one of the other, and in languages that write it so, it may separate groups.
    const bool mayGroup = plain.count(sign) > 1 || plain.indexOf(other) > plain.indexOf(sign) || groups == sign;
    // Being allowed to group is not enough: three digits must follow each sign. So "12,50" keeps
    // its comma even in a language that groups by commas.
    if (!plain.contains(sign) || !mayGroup) continue;
    const QRegularExpression grouped(QString(R"((?<!\d)\d{1,3}(\%1\d{3})+(?![\d\%1]))").arg(sign));
    if (grouped.match(plain).hasMatch()) plain.remove(sign);
  }
  // Two signs left over, as in "12,34,56", have no clear meaning, so there is no amount rather
  // than a guessed one.
  if (plain.count(',') + plain.count('.') > 1) return std::nullopt;
  return Decimal::Parse(plain.replace(',', '.'));
}

void UpdateEntityFromProjectData(Entity& entity, const Core::MetadataContainer& data,
                                 const std::vector<ValueKeyMapping>& mappings) {
  for (const ValueKeyMapping& mapping : mappings) {
    const AttributeValue value =
        FromProjectValue(data.GetValue<Json>(mapping.ValueKey.toLower()), mapping.CrmValueType);
    // A project without a value sets nothing, so the record keeps what it holds for that
    // attribute.
    if (!value.IsNone()) entity.SetAttributeValue(mapping.CrmAttributeKey.toLower(), value);
  }
}

}  // namespace Ivra::DynamicsCrmPlugin
