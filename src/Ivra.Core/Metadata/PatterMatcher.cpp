#include "Ivra.Core/Metadata/PatterMatcher.h"

#include <QRegularExpression>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Core {
namespace {

QStringView WithoutOuterSlashes(QStringView path) {
  while (path.startsWith(u'/')) path = path.sliced(1);
  while (path.endsWith(u'/')) path.chop(1);
  return path;
}

QStringView SkipWhile(QStringView text, const auto& predicate) {
  return {std::ranges::find_if_not(text, predicate), text.end()};
}

QString ItemNameOf(QStringView text) {
  if (const qsizetype dot = text.lastIndexOf(u'.'); dot >= 0) text.truncate(dot);
  const QStringView unnumbered = SkipWhile(text, [](QChar c) { return c >= u'0' && c <= u'9'; });
  const auto isFiller = [](QChar c) { return QStringView(u" -._").contains(c); };
  return SkipWhile(unnumbered.isEmpty() ? text : unnumbered, isFiller).toString();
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

}  // namespace

std::optional<QString> ItemPathMatch::TokenReplace(QStringView name) const {
  const auto token = std::ranges::find(Tokens, name, &Token::Name);
  return token == Tokens.end() ? std::nullopt : std::optional(ItemNameOf(token->Text));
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
    const qsizetype slash = step.CrossesSegments ? -1 : _text.indexOf(u'/', start);
    for (qsizetype end = slash < 0 ? _text.size() : slash; end > start; --end) {
      if (!BeginsWith(_text.sliced(end), step.Literal) || !MatchFrom(index + 1, end + step.Literal.size(), match))
        continue;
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
}

std::optional<ItemPathMatch> PatterMatcher::Match(QStringView identifier) const {
  const QStringView text = WithoutOuterSlashes(identifier);
  if (text.size() < _steps.size() || !BeginsWith(text, _prefix)) return std::nullopt;
  if (!_steps.isEmpty() && !BeginsWith(text.right(_steps.last().Literal.size()), _steps.last().Literal))
    return std::nullopt;

  ItemPathMatch match;
  if (!Search(_steps, text).MatchFrom(0, _prefix.size(), match)) return std::nullopt;
  match.Tokens.append({u"0", text});
  return match;
}

}  // namespace Ivra::Core
