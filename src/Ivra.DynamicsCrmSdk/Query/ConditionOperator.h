/*
 * Defines the enums with which queries compare, join and sort, and pairs their values with the
 * names that stand for them in XML. `NamesOf` is overloaded for each enum and gives its table at
 * compile time. The three small tables are written by hand, while the condition operators and
 * their names both come from a single macro list, so that the two cannot drift apart.
 */
#pragma once
#include "Ivra.Framework/Core/Json/EnumNames.h"

// How queries compare, join and sort.
namespace Ivra::DynamicsCrmSdk {

enum class LogicalOperator { And, Or };
// `Inner` drops a record that has no linked one; `LeftOuter` keeps it.
enum class JoinOperator { Inner, LeftOuter, Natural };
enum class OrderType { Ascending, Descending };

// The argument only selects the overload; its value is not used. A new enumerator needs its entry
// in the table below as well.
constexpr auto NamesOf(LogicalOperator) {
  using enum LogicalOperator;
  return EnumNames<LogicalOperator>({{And, "And"}, {Or, "Or"}});
}
constexpr auto NamesOf(JoinOperator) {
  using enum JoinOperator;
  return EnumNames<JoinOperator>({{Inner, "Inner"}, {LeftOuter, "LeftOuter"}, {Natural, "Natural"}});
}
constexpr auto NamesOf(OrderType) {
  using enum OrderType;
  return EnumNames<OrderType>({{Ascending, "Ascending"}, {Descending, "Descending"}});
}

/// In the service's own order, which gives them their numbers.
#define IVRA_CONDITION_OPERATORS(each)                                                                                 \
  each(Equal) each(NotEqual) each(GreaterThan) each(LessThan) each(GreaterEqual) each(LessEqual) each(Like)            \
      each(NotLike) each(In) each(NotIn) each(Between) each(NotBetween) each(Null) each(NotNull) each(Yesterday)       \
          each(Today) each(Tomorrow) each(Last7Days) each(Next7Days) each(LastWeek) each(ThisWeek) each(NextWeek)      \
              each(LastMonth) each(ThisMonth) each(NextMonth) each(On) each(OnOrBefore) each(OnOrAfter) each(LastYear) \
                  each(ThisYear) each(NextYear) each(LastXHours) each(NextXHours) each(LastXDays) each(NextXDays)      \
                      each(LastXWeeks) each(NextXWeeks) each(LastXMonths) each(NextXMonths) each(LastXYears)           \
                          each(NextXYears) each(EqualUserId) each(NotEqualUserId) each(EqualBusinessId)                \
                              each(NotEqualBusinessId) each(ChildOf) each(Mask) each(NotMask) each(MasksSelect)        \
                                  each(Contains) each(DoesNotContain) each(EqualUserLanguage) each(NotOn)              \
                                      each(OlderThanXMonths) each(BeginsWith) each(DoesNotBeginWith) each(EndsWith)    \
                                          each(DoesNotEndWith) each(ThisFiscalYear) each(ThisFiscalPeriod)             \
                                              each(NextFiscalYear) each(NextFiscalPeriod) each(LastFiscalYear)         \
                                                  each(LastFiscalPeriod) each(LastXFiscalYears)                        \
                                                      each(LastXFiscalPeriods) each(NextXFiscalYears)                  \
                                                          each(NextXFiscalPeriods) each(InFiscalYear)                  \
                                                              each(InFiscalPeriod) each(InFiscalPeriodAndYear)         \
                                                                  each(InOrBeforeFiscalPeriodAndYear)                  \
                                                                      each(InOrAfterFiscalPeriodAndYear)               \
                                                                          each(EqualUserTeams)                         \
                                                                              each(EqualUserOrUserTeams)

// The list calls the macro it is given once for each operator: `IVRA_NAME` turns `In` into `In,`
// and `IVRA_ENTRY` turns it into `{ConditionOperator::In, "In"},`. All three macros are undefined
// again below, so that they do not reach the files that include this one.
#define IVRA_NAME(name) name,
#define IVRA_ENTRY(name) {ConditionOperator::name, #name},
// Numbers follow from the place in the list, beginning with 0: `Equal` is 0, `NotEqual` 1 and `In`
// 8. An operator put in between moves all that come after it.
enum class ConditionOperator { IVRA_CONDITION_OPERATORS(IVRA_NAME) };
// `#name` makes the text out of the enumerator itself, so renaming an operator in the list also
// changes what a query sends.
constexpr auto NamesOf(ConditionOperator) {
  return EnumNames<ConditionOperator>({IVRA_CONDITION_OPERATORS(IVRA_ENTRY)});
}
#undef IVRA_ENTRY
#undef IVRA_NAME
#undef IVRA_CONDITION_OPERATORS

// The prefix is the one that the request's envelope binds to the Contracts namespace; the name
// means nothing without it.
constexpr const char* TypeNameOf(ConditionOperator) { return "a:ConditionOperator"; }

}  // namespace Ivra::DynamicsCrmSdk
