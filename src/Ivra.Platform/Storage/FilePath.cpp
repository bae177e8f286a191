#include "Ivra.Platform/Storage/FilePath.h"

#include <QDir>
#include <QUrl>
#include <algorithm>
#include <ostream>

namespace Ivra::Platform {
namespace {

bool isOnlyDots(const QString& name) { return name.count('.') == name.size(); }

bool isRooted(const QString& path) {
  const bool hasDrive = path.size() > 2 && path[0].isLetter() && path[1] == ':' && (path[2] == '/' || path[2] == '\\');
  return hasDrive || path.startsWith('/') || path.startsWith('\\');
}

}  // namespace

FilePath::FilePath(QString text) : _text(std::move(text)) {
  if (!IsAbsolute()) _text.replace('\\', '/');
  _text = QDir::cleanPath(_text);
  if (_text == ".") _text.clear();
}

FilePath FilePath::fromTidy(QString text) {
  FilePath path;
  path._text = std::move(text);
  return path;
}

FilePath FilePath::FromUrl(const QUrl& url) {
  return FilePath(url.scheme() == "qrc" ? ':' + url.path() : url.toLocalFile());
}

QUrl FilePath::ToUrl() const {
  QUrl url = QUrl::fromLocalFile(IsResource() ? _text.mid(1) : _text);
  return IsResource() ? QUrl("qrc:" + url.path(QUrl::FullyEncoded)) : url;
}

QString FilePath::Name() const { return _text.mid(_text.lastIndexOf('/') + 1); }
QString FilePath::Stem() const { return StemOf(Name()); }
QString FilePath::Extension() const { return ExtensionOf(Name()); }

FilePath FilePath::Parent() const {
  const qsizetype slash = _text.lastIndexOf('/');
  if (slash < 0 || _text == "/") return {};
  return fromTidy(_text.left(std::max<qsizetype>(slash, 1)));
}

FilePath FilePath::operator/(const QString& relative) const {
  return FilePath(Child(SplitPath(relative).join('/'))._text);
}

std::optional<FilePath> FilePath::Below(const QString& relative) const {
  QStringList names = SplitPath(relative);
  names.removeAll(".");
  if (names.isEmpty() || isRooted(relative) || relative.contains(QChar::Null) || std::ranges::any_of(names, isOnlyDots))
    return std::nullopt;
  return Child(names.join('/'));
}

FilePath FilePath::Child(QStringView name) const {
  QString text;
  text.reserve(_text.size() + 1 + name.size());
  text.append(QStringView(_text));
  if (!IsEmpty() && !_text.endsWith('/')) text += '/';
  text.append(name);
  return fromTidy(std::move(text));
}

bool FilePath::IsInside(const FilePath& folder) const {
  const qsizetype length = folder._text.size();
  return length > 0 && _text.size() > length && _text.startsWith(folder._text) &&
         (_text[length] == '/' || folder._text == "/");
}

std::optional<QString> FilePath::RelativeTo(const FilePath& folder) const {
  if (!IsInside(folder)) return std::nullopt;
  return _text.mid(folder._text == "/" ? 1 : folder._text.size() + 1);
}

std::ostream& operator<<(std::ostream& out, const FilePath& path) { return out << path.ToString().toStdString(); }

QStringList SplitPath(QString path) { return path.replace('\\', '/').split('/', Qt::SkipEmptyParts); }

QString ExtensionOf(QStringView name) {
  const qsizetype dot = name.lastIndexOf('.');
  return dot < 0 || dot == name.size() - 1 ? QString() : name.mid(dot).toString();
}

QString StemOf(QStringView name) {
  const qsizetype dot = name.lastIndexOf('.');
  return (dot < 0 ? name : name.left(dot)).toString();
}

}  // namespace Ivra::Platform
