#include "Ivra.BasePlugin/Form/VisibilityCalculator.h"

#include <QRegularExpression>
#include <array>
#include <cmath>
#include <span>

#include "Ivra.Common/Data/ProjectValue.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {
namespace {

// The first that fits at a place is taken there: "==" is two separators, "<>" one.
constexpr std::array Spellings{u"=", u"!=", u"<>", u"<", u">"};
constexpr QStringView AndWord = u")and(";
constexpr QStringView OrWord = u")or(";

QStringList SplitAt(const QString& text, std::span<const char16_t* const> separators) {
  QStringList pieces;
  qsizetype start = 0;
  for (qsizetype i = 0; i < text.size();) {
    const auto separator = std::ranges::find_if(
        separators, [&](const char16_t* candidate) { return QStringView(text).sliced(i).startsWith(candidate); });
    if (separator == separators.end()) {
      ++i;
      continue;
    }
    pieces.append(text.sliced(start, i - start));
    start = i += QStringView(*separator).size();
  }
  pieces.append(text.sliced(start));
  pieces.removeAll(QString());
  return pieces;
}

QString Trimmed(QStringView text, QStringView characters) {
  while (!text.isEmpty() && characters.contains(text.front())) text = text.sliced(1);
  while (!text.isEmpty() && characters.contains(text.back())) text.chop(1);
  return text.toString();
}

struct Spelling {
  QStringView Text;
  ComparisonOperator Operator;
  bool Strict = false;
};
constexpr std::array Operators{
    Spelling{u"=", ComparisonOperator::Equal},          Spelling{u"==", ComparisonOperator::Equal},
    Spelling{u"!=", ComparisonOperator::Different},     Spelling{u"<>", ComparisonOperator::Different},
    Spelling{u">", ComparisonOperator::Superior, true}, Spelling{u"<", ComparisonOperator::Inferior, true},
    Spelling{u">=", ComparisonOperator::Superior},      Spelling{u"=>", ComparisonOperator::Superior},
    Spelling{u"<=", ComparisonOperator::Inferior},      Spelling{u"=<", ComparisonOperator::Inferior},
};

std::optional<double> ReadNumber(const QString& text) {
  bool isNumber = false;
  const double number = text.toDouble(&isNumber);
  if (isNumber && std::isfinite(number)) return number;
  if (text == "true") return 1;
  if (text == "false") return 0;
  return std::nullopt;
}

Comparison Compile(const QString& text) {
  Comparison result;
  const QStringList pieces = SplitAt(text, Spellings);
  if (pieces.size() <= 1) {
    result.Key = Trimmed(text, u" \t\r\n()");
    return result;
  }
  if (pieces.size() > 2) return result;

  const QString& right = pieces[1];
  result.Key = Trimmed(pieces[0], u" \t\r\n()").toLower();
  const qsizetype length = text.size() - pieces[0].size() - right.size();
  const QStringView spelling = QStringView(text).mid(pieces[0].size(), length);
  if (const auto known = std::ranges::find(Operators, spelling, &Spelling::Text); known != Operators.end()) {
    result.Operator = known->Operator;
    result.Strict = known->Strict;
  }
  if (result.Operator == ComparisonOperator::Equal && (right.startsWith('*') || right.endsWith('*')))
    result.Operator = ComparisonOperator::Contains;
  if (result.Operator == ComparisonOperator::Equal || result.Operator == ComparisonOperator::Different)
    result.Logical = right.contains('&')   ? LogicalOperator::And
                     : right.contains('|') ? LogicalOperator::Or
                                           : LogicalOperator::None;

  constexpr std::array valueSeparators{u"|", u"&"};
  for (const QString& value : SplitAt(Trimmed(right, u"*"), valueSeparators))
    result.Values.append(value.trimmed().toLower());
  if (result.Values.size() == 1) result.NumericValue = ReadNumber(result.Values[0]);
  return result;
}

/// What a rule sees of an answer.
struct Answer {
  std::optional<double> Number;
  std::optional<QStringList> Texts;
  bool HasDisplayText = false;
};

/// Nothing where there is no answer, or a boolean, which fails every rule.
std::optional<Answer> ReadAnswer(const Core::MetadataContainer& answers, const QString& key) {
  const Json stored = answers.GetValue<Json>(key);
  const bool isObject = stored.AsObject();
  const Json& value = isObject ? stored["value"] : stored;
  if (stored.IsNull() || value.AsBool()) return std::nullopt;
  Answer answer{.HasDisplayText = isObject};
  if (value.AsInteger()) answer.Number = static_cast<double>(*value.AsInteger());
  if (value.AsDouble()) answer.Number = *value.AsDouble();
  if (value.AsString()) answer.Texts = QStringList{*value.AsString()};
  if (value.AsArray()) {
    answer.Texts.emplace();
    for (const Json& entry : *value.AsArray())
      if (entry.AsString()) answer.Texts->append(*entry.AsString());
  }
  return answer;
}

bool IsInOrder(const Comparison& rule, double order) {
  switch (rule.Operator) {
    case ComparisonOperator::Equal:
      return order == 0;
    case ComparisonOperator::Different:
      return order != 0;
    case ComparisonOperator::Superior:
      return order > 0 || (!rule.Strict && order == 0);
    case ComparisonOperator::Inferior:
      return order < 0 || (!rule.Strict && order == 0);
    default:
      return true;
  }
}

bool Compares(const Comparison& rule, const QString& answer, const QString& value) {
  if (answer == value) return IsInOrder(rule, 0);
  const int order = Framework::CompareInDictionary(answer, value);
  return IsInOrder(rule, order == 0 ? 0.5 : order);  // Equal only to the eye: neither the same, nor before it.
}

}  // namespace

bool Comparison::IsTrue(const Core::MetadataContainer& answers) const {
  const std::optional<Answer> answer = ReadAnswer(answers, Key);
  if (!answer) return false;
  const bool isText = answer->Texts && answer->Texts->size() == 1;
  if (isText && answer->Texts->front().isEmpty()) return false;
  // Beside its text for reports, a number counts as an answer whatever it is. Alone, it is a switch.
  if (Operator == ComparisonOperator::None) return !answer->Number || answer->HasDisplayText || *answer->Number == 1;
  if (Values.isEmpty()) return false;

  if (NumericValue) {
    std::optional<double> number = answer->Number;
    if (isText) {
      static const QRegularExpression foreignPrice(R"(\A[^\pL+]*(\p{Sc}|[A-Z]{3}|Fr\.)[^\pL+]*\z)");  // Not "Over $65".
      const QString text = Framework::WithPlainDigits(answer->Texts->front());
      number = Framework::ReadNumber(text, Res::GetCurrentCulture());
      if (!number && text.contains(foreignPrice)) number = Framework::ReadPrice(text, Res::GetCurrentCulture());
    }
    if (number) return IsInOrder(*this, *number < *NumericValue ? -1 : *number > *NumericValue ? 1 : 0);
  }
  if (!answer->Texts) return true;

  QStringList texts;
  for (const QString& text : *answer->Texts) texts.append(text.toLower());
  const auto fitsSomeValue = [&](const QString& text) {
    return std::ranges::any_of(Values, [&](const QString& value) { return Compares(*this, text, value); });
  };
  const auto fitsSomeText = [&](const QString& value) {
    return std::ranges::any_of(texts, [&](const QString& text) { return Compares(*this, text, value); });
  };
  if (Operator == ComparisonOperator::Contains)
    return std::ranges::any_of(texts, [&](const QString& text) { return Values.contains(text); });
  if (Values.size() == 1) return texts.size() == 1 && Compares(*this, texts[0], Values[0]);
  if (Logical == LogicalOperator::None) return true;
  return std::ranges::all_of(texts, fitsSomeValue) &&
         (Logical == LogicalOperator::Or || std::ranges::all_of(Values, fitsSomeText));
}

VisibilityCalculator::VisibilityCalculator(const QString& rule) {
  constexpr std::array connectives{AndWord.utf16(), OrWord.utf16()};
  const QStringList pieces = SplitAt(rule, connectives);
  if (pieces.size() == 2) {
    _combine = rule.contains(AndWord) ? LogicalOperator::And : LogicalOperator::Or;
    for (const QString& piece : pieces) _sides.push_back(Compile(Trimmed(piece, u"()")));
  } else {
    _sides.push_back(Compile(rule));
  }
}

bool VisibilityCalculator::GetVisibility(const Core::MetadataContainer& answers) const {
  if (ComparisonKeys().isEmpty()) return true;
  const auto isTrue = [&](const Comparison& side) { return side.IsTrue(answers); };
  return _combine == LogicalOperator::Or ? std::ranges::any_of(_sides, isTrue) : std::ranges::all_of(_sides, isTrue);
}

QStringList VisibilityCalculator::ComparisonKeys() const {
  QStringList keys;
  for (const Comparison& side : _sides)
    if (!side.Key.isEmpty()) keys.append(side.Key);
  return keys;
}

bool VisibilityCalculator::DependsOn(const QString& changedKey) const {
  return std::ranges::any_of(
      _sides, [&](const Comparison& side) { return !side.Key.isEmpty() && Common::IsConcerned(side.Key, changedKey); });
}

}  // namespace Ivra::BasePlugin
