#pragma once
#include <QRegularExpression>
#include <QString>
#include <functional>
#include <optional>

namespace Ivra::Framework {

/// Replaces each "{name}" by what `resolve` gives for the name; one that it does not know stays.
/// Inner placeholders go first, so "{a{b}}" asks for "b" and then for "a" with that answer behind it.
/// "{{name}}" stands for the text "{name}". A text whose braces do not pair up stays as it is.
QString Interpolate(const QString& text, const std::function<std::optional<QString>(const QString&)>& resolve);

/// Replaces each match by what `replacementFor(match)` gives, in one pass: that is not searched again.
QString ReplaceMatches(const QString& text, const QRegularExpression& pattern, auto replacementFor) {
  QString result;
  qsizetype end = 0;
  for (const QRegularExpressionMatch& match : pattern.globalMatch(text)) {
    result += QStringView(text).sliced(end, match.capturedStart() - end);
    result += replacementFor(match);
    end = match.capturedEnd();
  }
  return result + text.sliced(end);
}

}  // namespace Ivra::Framework
