/*
 * Decides whether a picture suits this program, from the texts of its "devices" and "if"
 * attributes. Both entry points take a leading negation off their own copy of the text, then cut
 * the rest into parts. A condition's parts are judged one by one as key and value, while a device
 * list is looked up in a fixed set of names. An empty text makes no demand, and both accept it.
 */
#include "Ivra.HelixPlugin3D/Panoramas/Internal/Conditions.h"

#include <QRegularExpression>
#include <QStringList>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Logger.h"

namespace Ivra::HelixPlugin3D {
namespace {

constexpr Logger logger{"ConditionHelper"};

bool takeNegation(QString& expression) {
  for (const char* negator : {"!", "no-"}) {
    if (!expression.startsWith(negator)) continue;
    expression.remove(negator);
    return true;
  }
  return false;
}

// The separators swallow the dots around "and" and "or": "webvr.isenabled.and.a.b" gives
// "webvr.isenabled" and "a.b", each with its own dot intact. Empty pieces are dropped, so an empty
// text yields no parts.
QStringList splitParts(const QString& expression) {
  static const QRegularExpression separators(R"(\+|\.and\.|\||\.or\.)");
  return expression.split(separators, Qt::SkipEmptyParts);
}

bool isSame(const QString& a, const char* b) { return a.compare(QLatin1String(b), Qt::CaseInsensitive) == 0; }

/// There is no virtual reality here. Whatever else a tour asks for is taken as given.
bool matchesPart(const QString& part, bool isNegated) {
  const QStringList words = part.split('.');
  if (words.size() < 2) throw ArgumentException("\"" + part + "\" is no condition.");
  const QString key = words[0], value = words[1];
  if (!isSame(key, "webvr")) {
    logger.Info("Unknown condition : " + key + " with value " + value + ". Considering we match the condition");
    return true;
  }
  // Without virtual reality "webvr.isenabled" fails and "!webvr.isenabled" holds, which is just
  // what the flag says.
  if (isSame(value, "isenabled")) return isNegated;
  logger.Info("Unknown value : " + value + " for condition " + key + ". Considering we match the condition");
  return true;
}

}  // namespace

bool MatchesCondition(QString condition) {
  const bool isNegated = takeNegation(condition);
  bool matches = true;
  // The "&=" doesn't stop at a mismatch, so a malformed part still throws after one that failed.
  for (const QString& part : splitParts(condition)) matches &= matchesPart(part, isNegated);
  return matches;
}

bool IsDeviceAccepted(QString devices) {
  static const QStringList accepted = {"desktop",
                                       "normal",
                                       "tablet",
                                       "multiressupport",
                                       "panovideosupport",
                                       "fullscreensupport",
                                       "fractionalscaling",
                                       "touch",
                                       "chrome",
                                       "firefox",
                                       "ie",
                                       "edge",
                                       "standalone",
                                       "windows"};
  if (devices.isEmpty()) return true;
  const bool isNegated = takeNegation(devices);
  const QStringList parts = splitParts(devices);
  // "no-mobile" leaves "mobile", which isn't in the list: false != true accepts it. "no-desktop"
  // gives true != true and is declined. The look-up minds upper and lower case.
  return std::ranges::any_of(parts, [](const QString& part) { return accepted.contains(part); }) != isNegated;
}

}  // namespace Ivra::HelixPlugin3D
