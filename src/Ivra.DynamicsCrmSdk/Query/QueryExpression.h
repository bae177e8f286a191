/*
 * Holds the parts of a query: columns, conditions grouped in filters, links to other records, sort
 * orders and paging. A `QueryExpression` owns all of them by value, so copying it gives an
 * independent query that can be handed to another thread. Filters and links nest in vectors of
 * their own type. The types check nothing; what is set here is what `ToValueXml` writes.
 */
#pragma once
#include "Ivra.DynamicsCrmSdk/Query/ConditionOperator.h"
#include "Ivra.DynamicsCrmSdk/Records/Entity.h"

// What records are asked for. Each type writes its own content.
namespace Ivra::DynamicsCrmSdk {

struct ColumnSet {
  void ToValueXml(XmlText& xml) const;

  bool AllColumns = false;
  std::vector<QString> Columns = {};
};

struct ConditionExpression {
  ConditionExpression() = default;
  /// A list gives each of its elements.
  ConditionExpression(QString attributeName, ConditionOperator comparison, AttributeValue value);
  // Keeps the values as they are; a list among them is spread only on writing, and only for `In`
  // and `NotIn`.
  ConditionExpression(QString attributeName, ConditionOperator comparison, std::vector<AttributeValue> values)
      : AttributeName(std::move(attributeName)), Operator(comparison), Values(std::move(values)) {}

  void ToValueXml(XmlText& xml) const;

  QString AttributeName;
  ConditionOperator Operator = ConditionOperator::Equal;
  std::vector<AttributeValue> Values;
  /// Of a linked record; null for the one that is asked for.
  QString EntityName;
};

// One operator joins all conditions and nested filters of a level. For "(A and B) or C", take an
// `Or` filter with the condition C and a nested `And` filter with A and B.
struct FilterExpression {
  void ToValueXml(XmlText& xml) const;

  LogicalOperator FilterOperator = LogicalOperator::And;
  std::vector<ConditionExpression> Conditions = {};
  std::vector<FilterExpression> Filters = {};
  bool IsQuickFindFilter = false;
};

struct LinkEntity {
  void ToValueXml(XmlText& xml) const;

  ColumnSet Columns;
  QString EntityAlias;
  // The member has the name of its type and hides it within the struct, so the type has to be
  // written with its namespace. The same goes for `OrderType` and `ColumnSet` below.
  DynamicsCrmSdk::JoinOperator JoinOperator = DynamicsCrmSdk::JoinOperator::Inner;
  FilterExpression LinkCriteria;
  std::vector<LinkEntity> LinkEntities;
  QString LinkFromAttributeName;
  QString LinkFromEntityName;
  QString LinkToAttributeName;
  QString LinkToEntityName;
};

struct OrderExpression {
  void ToValueXml(XmlText& xml) const;

  QString AttributeName;
  DynamicsCrmSdk::OrderType OrderType = DynamicsCrmSdk::OrderType::Ascending;
};

/// `PagingCookie` is the one that the page before came with.
struct PagingInfo {
  void ToValueXml(XmlText& xml) const;

  qint32 Count = 0;
  qint32 PageNumber = 0;
  QString PagingCookie;
  bool ReturnTotalRecordCount = false;
};

struct QueryExpression {
  static constexpr auto TypeName = "a:QueryExpression";

  // Explicit, so that a bare text does not turn into a query unnoticed.
  explicit QueryExpression(QString entityName = {}, DynamicsCrmSdk::ColumnSet columns = {})
      : EntityName(std::move(entityName)), ColumnSet(std::move(columns)) {}
  void ToValueXml(XmlText& xml) const;

  QString EntityName;
  DynamicsCrmSdk::ColumnSet ColumnSet;
  FilterExpression Criteria;
  std::vector<LinkEntity> LinkEntities;
  std::vector<OrderExpression> Orders;
  PagingInfo PageInfo;
  // Unset is sent as nil, not as 0.
  std::optional<qint32> TopCount;
  bool Distinct = false;
  bool NoLock = false;
};

}  // namespace Ivra::DynamicsCrmSdk
