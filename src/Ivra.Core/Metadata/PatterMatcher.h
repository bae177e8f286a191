#pragma once
#include <QList>
#include <QString>
#include <QVarLengthArray>
#include <optional>

namespace Ivra::Core {

/// What the tokens of a pattern stood for in an item's identifier. It refers to the pattern's and the identifier's
/// texts, and must not outlive them.
struct ItemPathMatch {
  /// The token's text as a name, without its extension and its ordering number: "02 - bikes.mp4" gives "bikes".
  /// The token "0" is the whole identifier.
  std::optional<QString> TokenReplace(QStringView name) const;

  struct Token {
    QStringView Name;
    QStringView Text;
  };
  QVarLengthArray<Token, 8> Tokens;  // From the last to the first.
};

/// A pattern for whole item identifiers, in any letter case: "products/<category>/**".
/// "*" and "<token>" stand for one or more characters within a segment, "**" for one or more of any kind. A name that
/// is written out in full also fits what the universe editor's numbering has made of it.
class PatterMatcher {
 public:
  /// Throws an `ArgumentException` for a token whose name is neither a word nor a number.
  explicit PatterMatcher(QStringView pattern);

  /// What the tokens stand for if the pattern fits the whole identifier, whose accents have to be composed; else
  /// nothing. The time taken is at most the pattern's length times the square of the identifier's, whatever the
  /// pattern.
  std::optional<ItemPathMatch> Match(QStringView identifier) const;

 private:
  /// A wildcard and the literal text after it.
  struct Step {
    bool CrossesSegments = false;
    QString TokenName;
    QString Literal;
  };
  class Search;

  bool endsLike(QStringView text) const;

  QString _prefix;  // Literal texts are case-folded, with their accents composed.
  QList<Step> _steps;
};

}  // namespace Ivra::Core
