#include "Ivra.Framework/Core/Text/Interpolate.h"

#include <vector>

namespace Ivra::Framework {
namespace {

/// For each opening brace the place of its partner; empty where the braces do not pair up.
std::vector<qsizetype> pairBraces(QStringView text) {
  std::vector<qsizetype> closers(text.size());
  std::vector<qsizetype> open;
  for (qsizetype i = 0; i < text.size(); ++i) {
    if (text[i] == '{') open.push_back(i);
    if (text[i] != '}') continue;
    if (open.empty()) return {};
    closers[open.back()] = i;
    open.pop_back();
  }
  return open.empty() ? closers : std::vector<qsizetype>();
}

}  // namespace

QString Interpolate(const QString& text, const std::function<std::optional<QString>(const QString&)>& resolve) {
  const qsizetype first = text.indexOf('{'), last = text.lastIndexOf('}');
  if (first < 0 || last < first) return text;
  const QStringView braced = QStringView(text).sliced(first, last - first + 1);
  const std::vector<qsizetype> closers = pairBraces(braced);
  if (closers.empty()) return text;

  struct Tag {
    qsizetype Start;      // In `braced`.
    qsizetype WrittenAt;  // In the result.
  };
  const auto protectsChild = [&](qsizetype start) {
    return closers[start + 1] == closers[start] - 1 && braced[start + 1] == '{';
  };
  std::vector<Tag> open;  // A list, not recursion: the text decides how deep this goes.
  QString result = text.left(first);
  for (qsizetype i = 0; i < braced.size(); ++i) {
    if (braced[i] == '{') open.push_back({i, result.size()});
    result += braced[i];
    if (braced[i] != '}') continue;

    const Tag tag = open.back();
    open.pop_back();
    if (!open.empty() && protectsChild(open.back().Start)) continue;
    const QString name = result.sliced(tag.WrittenAt + 1).chopped(1);
    if (QStringView(name).trimmed().isEmpty()) continue;
    if (const auto replacement = protectsChild(tag.Start) ? name : resolve(name)) {
      result.truncate(tag.WrittenAt);
      result += *replacement;
    }
  }
  return result + text.mid(last + 1);
}

}  // namespace Ivra::Framework
