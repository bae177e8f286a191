/*
 * Writes a query as the XML content of a request. Each type writes only what stands inside its own
 * element, and its parent opens that element, so `QueryExpression` reaches its columns, filters,
 * links, orders and paging through `WriteElement` and `WriteList`. Filters and links contain their
 * own kind and are written recursively until a list is empty. Keep the order of the elements: the
 * .NET data contract serializer expects a fixed sequence and can silently pass over a member that
 * comes out of place.
 */
#include "Ivra.DynamicsCrmSdk/Query/QueryExpression.h"

namespace Ivra::DynamicsCrmSdk {
namespace {

template <class T>
void WriteElement(XmlText& xml, QByteArrayView name, const T& value) {
  xml.Element(name, [&] { value.ToValueXml(xml); });
}

// An empty list still gives its element, closed at once. Texts become plain text elements, and
// other items write their own content.
template <class T>
void WriteList(XmlText& xml, QByteArrayView name, QByteArrayView itemName, const std::vector<T>& items) {
  if (items.empty()) {
    xml << "<" << name << " />";
    return;
  }
  xml.Element(name, [&] {
    for (const T& item : items)
      if constexpr (std::same_as<T, QString>)
        xml.Text(itemName, item);
      else
        WriteElement(xml, itemName, item);
  });
}

}  // namespace

ConditionExpression::ConditionExpression(QString attributeName, ConditionOperator comparison, AttributeValue value)
    : AttributeName(std::move(attributeName)), Operator(comparison) {
  // A list of three gives three values, a plain value gives one, and an empty value gives none, as
  // suits operators like `Null` that compare with nothing.
  if (const auto* list = value.As<std::shared_ptr<const ValueList>>())
    Values = (*list)->Items;
  else if (!value.IsNone())
    Values.push_back(std::move(value));
}

void ColumnSet::ToValueXml(XmlText& xml) const {
  xml.Flag("a:AllColumns", AllColumns);
  WriteList(xml, "a:Columns", "f:string", Columns);
}

void ConditionExpression::ToValueXml(XmlText& xml) const {
  // The element's name, `anyType`, says nothing about the content, so each value has to tell its
  // type: the number 5 goes out as `c:int`.
  const auto write = [&](const AttributeValue& value) { value.ToXml(xml, "f:anyType", /*withType=*/true); };
  // `In` and `NotIn` take their values side by side, so a list among them is spread out: one list
  // of 1, 2 and 3 gives three elements. The constructor for a single value has done so already,
  // but a list can still come through the one that takes a vector, or through `Values` itself.
  // With other operators a list stays one value.
  const bool takesLists = Operator == ConditionOperator::In || Operator == ConditionOperator::NotIn;
  xml.Text("a:AttributeName", AttributeName);
  xml.Raw("a:Operator", TextOf(Operator));
  if (Values.empty()) {
    xml << "<a:Values/>";
  } else {
    xml.Element("a:Values", [&] {
      for (const AttributeValue& value : Values)
        if (const auto* list = takesLists ? value.As<std::shared_ptr<const ValueList>>() : nullptr)
          std::ranges::for_each((*list)->Items, write);
        else
          write(value);
    });
  }
  xml.Text("a:EntityName", EntityName);
}

void FilterExpression::ToValueXml(XmlText& xml) const {
  WriteList(xml, "a:Conditions", "a:ConditionExpression", Conditions);
  xml.Raw("a:FilterOperator", TextOf(FilterOperator));
  // Nested filters come back to this method, each with an operator of its own.
  WriteList(xml, "a:Filters", "a:FilterExpression", Filters);
  xml.Flag("a:IsQuickFindFilter", IsQuickFindFilter);
}

void LinkEntity::ToValueXml(XmlText& xml) const {
  WriteElement(xml, "a:Columns", Columns);
  xml.Text("a:EntityAlias", EntityAlias);
  xml.Raw("a:JoinOperator", TextOf(JoinOperator));
  WriteElement(xml, "a:LinkCriteria", LinkCriteria);
  WriteList(xml, "a:LinkEntities", "a:LinkEntity", LinkEntities);
  xml.Text("a:LinkFromAttributeName", LinkFromAttributeName);
  xml.Text("a:LinkFromEntityName", LinkFromEntityName);
  xml.Text("a:LinkToAttributeName", LinkToAttributeName);
  xml.Text("a:LinkToEntityName", LinkToEntityName);
}

void OrderExpression::ToValueXml(XmlText& xml) const {
  xml.Text("a:AttributeName", AttributeName);
  xml.Raw("a:OrderType", TextOf(OrderType));
}

void PagingInfo::ToValueXml(XmlText& xml) const {
  xml.Number("a:Count", Count);
  xml.Number("a:PageNumber", PageNumber);
  xml.Text("a:PagingCookie", PagingCookie);
  xml.Flag("a:ReturnTotalRecordCount", ReturnTotalRecordCount);
}

void QueryExpression::ToValueXml(XmlText& xml) const {
  WriteElement(xml, "a:ColumnSet", ColumnSet);
  WriteElement(xml, "a:Criteria", Criteria);
  xml.Flag("a:Distinct", Distinct);
  xml.Text("a:EntityName", EntityName);
  WriteList(xml, "a:LinkEntities", "a:LinkEntity", LinkEntities);
  WriteList(xml, "a:Orders", "a:OrderExpression", Orders);
  // The paging is written even when nobody has set it, then with 0 for both count and page.
  WriteElement(xml, "a:PageInfo", PageInfo);
  xml.Flag("a:NoLock", NoLock);
  // Nil says that there is no limit set, which is not the same as a count of 0.
  if (TopCount)
    xml.Number("a:TopCount", *TopCount);
  else
    xml.Nil("a:TopCount");
}

}  // namespace Ivra::DynamicsCrmSdk
