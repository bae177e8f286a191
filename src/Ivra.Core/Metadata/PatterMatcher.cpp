#include "Ivra.Core/Metadata/PatterMatcher.h"

#include <QRegularExpression>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Storage/LikenessInData.h"

namespace Ivra::Core {
namespace {

QStringView WithoutOuterSlashes(QStringView path) {
  while (path.startsWith(u'/')) path = path.sliced(1);
  while (path.endsWith(u'/')) path.chop(1);
  return path;
}

/// The name of the token with which the text begins. Between brackets, a name with blanks or signs is plain text.
QString TokenAtStartOf(QStringView text) {
  static const QRegularExpression token(R"(^<([^/>\\*+?|{\[()^$.#\s]+)>)");
  static const QRegularExpression valid(R"(^(?:[0-9]+|(?![0-9])\w+)$)", QRegularExpression::UseUnicodePropertiesOption);
  if (!text.startsWith(u'<')) return {};
  const QString name = token.match(text.toString()).captured(1);
  if (!name.isEmpty() && !valid.match(name).hasMatch())
    throw ArgumentException(Format("<{0}> is not a valid token in a path pattern.", name));
  return name;
}

bool BeginsWith(QStringView text, QStringView folded) {
  if (text.size() < folded.size()) return false;
  for (qsizetype i = 0; i < folded.size(); ++i)
    if (text[i] != folded[i] && text[i].toCaseFolded() != folded[i]) return false;
  return true;
}

bool IsName(QStringView text, QStringView folded) {
  if (!BeginsWith(text.right(1), folded.right(1))) return false;  // Numbering leaves the end as it is.
  return Framework::LikenessInData(folded, text) != Framework::Likeness::None;
}

/// How much of the text a literal takes, or -1. What is only a part of a name has to stand there as it is.
qsizetype LengthOf(QStringView literal, QStringView text, bool beginsName, bool endsName) {
  if (BeginsWith(text, literal) && (!endsName || text.size() == literal.size())) return literal.size();
  const auto hasNumber = [](QStringView path) { return !path.isEmpty() && path.front().isDigit(); };
  const bool mayBeNumbered = beginsName && (hasNumber(text) || hasNumber(literal));
  if (!mayBeNumbered && !BeginsWith(text, literal.left(1))) return -1;
  for (qsizetype start = 0, at = 0;;) {
    const qsizetype slash = literal.indexOf(u'/', start);
    const QStringView name = literal.sliced(start, (slash < 0 ? literal.size() : slash) - start);
    if ((start > 0 || beginsName) && (slash >= 0 || endsName)) {
      const qsizetype next = text.indexOf(u'/', at), end = next < 0 ? text.size() : next;
      if (!IsName(text.sliced(at, end - at), name)) return -1;
      at = end;
    } else {
      if (!BeginsWith(text.sliced(at), name)) return -1;
      at += name.size();
    }
    if (slash < 0) return at;
    if (at == text.size() || text[at] != u'/') return -1;
    start = slash + 1;
    ++at;
  }
}

}  // namespace

std::optional<QString> ItemPathMatch::TokenReplace(QStringView name) const {
  const auto token = std::ranges::find(Tokens, name, &Token::Name);
  if (token == Tokens.end()) return std::nullopt;
  const QString text = token->Text.toString();
  return Tools::GetFriendlyName(text, FilePath(text));
}

/// Gives each wildcard the longest text that lets the rest match, and never tries the same place twice.
class PatterMatcher::Search {
 public:
  Search(const QList<Step>& steps, QStringView text) : _steps(steps), _text(text), _tried(steps.size() * text.size()) {
    std::ranges::fill(_tried, false);
  }

  bool MatchFrom(qsizetype index, qsizetype start, ItemPathMatch& match) {
    if (index == _steps.size()) return start == _text.size();
    if (start == _text.size() || std::exchange(_tried[index * _text.size() + start], true)) return false;

    const Step& step = _steps[index];
    const QStringView first = QStringView(step.Literal).left(1);
    const qsizetype slash = step.CrossesSegments ? -1 : _text.indexOf(u'/', start);
    for (qsizetype end = slash < 0 ? _text.size() : slash; end > start; --end) {
      if (!BeginsWith(_text.sliced(end), first)) continue;  // Most places end here.
      const qsizetype length = LengthOf(step.Literal, _text.sliced(end), false, index + 1 == _steps.size());
      if (length < 0 || !MatchFrom(index + 1, end + length, match)) continue;
      if (!step.TokenName.isEmpty()) match.Tokens.append({step.TokenName, _text.sliced(start, end - start)});
      return true;
    }
    return false;
  }

 private:
  const QList<Step>& _steps;
  QStringView _text;
  QVarLengthArray<bool, 2048> _tried;
};

PatterMatcher::PatterMatcher(QStringView pattern) {
  for (QStringView rest = WithoutOuterSlashes(pattern); !rest.isEmpty();) {
    qsizetype length = 1;
    if (rest.startsWith(u'*')) {
      _steps.append({.CrossesSegments = rest.startsWith(u"**")});
      if (_steps.last().CrossesSegments) length = 2;
    } else if (const QString name = TokenAtStartOf(rest); !name.isEmpty()) {
      _steps.append({.TokenName = name});
      length = name.size() + 2;
    } else {
      (_steps.isEmpty() ? _prefix : _steps.last().Literal) += rest.front().toCaseFolded();
    }
    rest = rest.sliced(length);
  }
  _prefix = _prefix.normalized(QString::NormalizationForm_C);
  for (Step& step : _steps) step.Literal = step.Literal.normalized(QString::NormalizationForm_C);
}

/// Spares most searches.
bool PatterMatcher::endsLike(QStringView text) const {
  if (_steps.isEmpty()) return true;
  const QStringView end = _steps.last().Literal;
  if (!BeginsWith(text.right(1), end.right(1))) return false;
  const qsizetype slash = end.lastIndexOf(u'/');
  return slash < 0 ? BeginsWith(text.right(end.size()), end)
                   : IsName(text.sliced(text.lastIndexOf(u'/') + 1), end.sliced(slash + 1));
}

std::optional<ItemPathMatch> PatterMatcher::Match(QStringView identifier) const {
  const QStringView text = WithoutOuterSlashes(identifier);
  if (text.size() < _steps.size()) return std::nullopt;
  const qsizetype start = LengthOf(_prefix, text, true, _steps.isEmpty());
  if (start < 0 || !endsLike(text)) return std::nullopt;

  ItemPathMatch match;
  if (!Search(_steps, text).MatchFrom(0, start, match)) return std::nullopt;
  match.Tokens.append({u"0", text});
  return match;
}

}  // namespace Ivra::Core
