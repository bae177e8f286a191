#pragma once
#include <QStringList>
#include <optional>
#include <vector>

namespace Ivra::Core {
class MetadataContainer;
}

namespace Ivra::BasePlugin {

enum class ComparisonOperator { None, Equal, Different, Superior, Inferior, Contains };
enum class LogicalOperator { None, And, Or };

/// One side of a rule: "age >= 18", "city = lyon | paris", or a key alone, which asks for an answer.
struct Comparison {
  QString Key;
  ComparisonOperator Operator = ComparisonOperator::None;
  /// For `Superior` and `Inferior`: whether equal values fail.
  bool Strict = false;
  /// How the several values of `Equal` and `Different` combine.
  LogicalOperator Logical = LogicalOperator::None;
  /// In lower case.
  QStringList Values;
  /// The only value as a number; 1 and 0 for "true" and "false".
  std::optional<double> NumericValue;

  bool IsTrue(const Core::MetadataContainer& answers) const;
};

/// The rule by which an element of a form is shown: at most two comparisons, "(age>=18)and(city=lyon)".
/// docs/content/forms.md describes the language. Every text is a rule, and one that makes no sense shows its element.
class VisibilityCalculator {
 public:
  VisibilityCalculator() = default;
  explicit VisibilityCalculator(const QString& rule);

  bool GetVisibility(const Core::MetadataContainer& answers) const;
  /// The keys of the answers that the rule reads. None: the element is always visible.
  QStringList ComparisonKeys() const;
  /// Whether a change of the project's data for that key may change the result.
  bool DependsOn(const QString& changedKey) const;

 private:
  std::vector<Comparison> _sides;
  LogicalOperator _combine = LogicalOperator::None;
};

}  // namespace Ivra::BasePlugin
