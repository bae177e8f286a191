#include "Ivra.DynamicsCrmPlugin/Service/ProjectAttributes.h"

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Text/Culture.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

using namespace DynamicsCrmSdk;

// The members of stored objects, and the types that they tell.
constexpr auto Type = "type", Value = "value", Id = "id", LogicalName = "logicalName";
constexpr auto OfMoney = "Money", OfOption = "OptionSetValue", OfReference = "EntityReference", OfDecimal = "decimal",
               OfTime = "dateTime", OfId = "guid";

/// Nothing for an object of somebody else's.
std::optional<AttributeValue> ReadTyped(const Json& object) {
  const QString type = object[Type].ToText();
  const Json& value = object[Value];
  if (type == OfMoney || type == OfDecimal) {
    const auto amount = Decimal::Parse(value.ToText());
    if (!amount) return std::nullopt;
    return type == OfMoney ? AttributeValue(Money{*amount}) : AttributeValue(*amount);
  }
  if (type == OfOption) return OptionSetValue{TryFromJson<qint32>(value).value_or(0)};
  if (type == OfReference)
    return EntityReference{.Id = TryFromJson<QUuid>(object[Id]).value_or(QUuid()),
                           .LogicalName = object[LogicalName].ToText(),
                           .Name = value.ToText()};
  if (type == OfTime)
    if (const auto time = TryFromJson<QDateTime>(value)) return AttributeValue(*time);
  if (type == OfId)
    if (const auto id = TryFromJson<QUuid>(value)) return AttributeValue(*id);
  return std::nullopt;
}

std::optional<Decimal> AmountOf(const Json& value) {
  if (value.AsString()) return ParseAmount(*value.AsString());
  if (value.AsInteger()) return Decimal(*value.AsInteger());
  return value.AsDouble() ? Decimal::FromDouble(*value.AsDouble()) : std::nullopt;
}

}  // namespace

Json ToProjectValue(const AttributeValue& value) {
  const auto typed = [](const char* type, Json plain) { return JsonObject{{Type, type}, {Value, std::move(plain)}}; };
  if (const auto* text = value.As<QString>()) return text->isEmpty() ? Json() : Json(*text);
  if (const auto* flag = value.As<bool>()) return *flag;
  if (const auto* number = value.As<qint32>()) return *number;
  if (const auto* number = value.As<qint64>()) return *number;
  if (const auto* number = value.As<double>()) return *number;
  if (const auto* number = value.As<Decimal>()) return typed(OfDecimal, number->ToString());
  if (const auto* money = value.As<Money>()) return typed(OfMoney, money->Value.ToString());
  if (const auto* option = value.As<OptionSetValue>()) return typed(OfOption, option->Value);
  if (const auto* time = value.As<QDateTime>()) return typed(OfTime, ToJson(*time));
  if (const auto* id = value.As<QUuid>()) return typed(OfId, ToJson(*id));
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
    return typed ? *typed : FromProjectValue(value[Value], crmValueType);
  }
  if (crmValueType.compare("money", Qt::CaseInsensitive) == 0)
    if (const auto amount = AmountOf(value)) return Money{*amount};
  if (value.IsNull()) return {};
  if (value.AsBool()) return *value.AsBool();
  if (value.AsInteger() && std::in_range<qint32>(*value.AsInteger())) return static_cast<qint32>(*value.AsInteger());
  if (!value.AsArray()) return value.ToText();
  QStringList texts;
  for (const Json& each : *value.AsArray()) texts << each.ToText();
  return texts.join(", ");
}

std::optional<Decimal> ParseAmount(const QString& text) {
  const QLocale culture = Framework::CurrentCulture();
  bool isAmount = false;
  culture.toDouble(text.trimmed(), &isAmount);  // Wants groups of three digits, or "1250.50" would lose its point.
  if (!isAmount) return Decimal::Parse(text);
  QString plain = text;
  plain.remove(culture.groupSeparator());
  plain.remove(' ');  // Typed for the blank that no keyboard has.
  return Decimal::Parse(plain.replace(culture.decimalPoint(), "."));
}

void UpdateEntityFromProjectData(Entity& entity, const Core::MetadataContainer& data,
                                 const std::vector<ValueKeyMapping>& mappings) {
  for (const ValueKeyMapping& mapping : mappings) {
    const AttributeValue value =
        FromProjectValue(data.GetValue<Json>(mapping.ValueKey.toLower()), mapping.CrmValueType);
    if (!value.IsNone()) entity.SetAttributeValue(mapping.CrmAttributeKey.toLower(), value);
  }
}

}  // namespace Ivra::DynamicsCrmPlugin
