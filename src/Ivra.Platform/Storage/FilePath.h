#pragma once
#include <QMetaType>
#include <QStringList>
#include <iosfwd>
#include <optional>

class QUrl;

namespace Ivra::Platform {

/// Where a file or folder is: always tidy, with "/" between its names, no "." and no ".." but at the start.
/// It is only a value and never looks at a disk. ":/…" is a file built into the program.
class FilePath {
 public:
  FilePath() = default;
  /// In a relative path "\" separates too.
  explicit FilePath(QString text);

  /// Empty unless it is a "file:" or "qrc:" address.
  static FilePath FromUrl(const QUrl& url);

  const QString& ToString() const { return _text; }
  QUrl ToUrl() const;

  bool IsEmpty() const { return _text.isEmpty(); }
  bool IsAbsolute() const { return _text.startsWith('/') || IsResource(); }
  bool IsResource() const { return _text.startsWith(u":/"); }

  /// Of "/a/Photo.JPG": "Photo.JPG", "Photo" and ".JPG".
  QString Name() const;
  QString Stem() const;
  QString Extension() const;

  /// Empty for a root and for a bare name.
  FilePath Parent() const;

  /// For paths of our own: it follows ".." anywhere. What comes from outside goes through `Below`.
  FilePath operator/(const QString& relative) const;
  /// Nothing where `relative` is empty or rooted, or holds a name made of dots only.
  std::optional<FilePath> Below(const QString& relative) const;
  /// Adds one name as a listing spells it, unchecked.
  FilePath Child(QStringView name) const;

  /// Compares whole names. A folder is not inside itself, but it is within itself.
  bool IsInside(const FilePath& folder) const;
  bool IsWithin(const FilePath& folder) const { return *this == folder || IsInside(folder); }
  /// "b/c.txt" for "/a/b/c.txt" and "/a". Nothing unless it is inside.
  std::optional<QString> RelativeTo(const FilePath& folder) const;

  bool operator==(const FilePath&) const = default;
  bool operator<(const FilePath& other) const { return _text < other._text; }

 private:
  static FilePath fromTidy(QString text);

  QString _text;
};

inline size_t qHash(const FilePath& path, size_t seed = 0) { return qHash(path.ToString(), seed); }
std::ostream& operator<<(std::ostream& out, const FilePath& path);

/// The names between "/" and "\", without the empty ones.
QStringList SplitPath(QString path);

/// From the name's last dot on; empty if it has none or ends with it.
QString ExtensionOf(QStringView name);
/// What stands before the name's last dot.
QString StemOf(QStringView name);

}  // namespace Ivra::Platform

namespace Ivra {
using Platform::ExtensionOf, Platform::FilePath, Platform::SplitPath, Platform::StemOf;
}

Q_DECLARE_METATYPE(Ivra::Platform::FilePath)
