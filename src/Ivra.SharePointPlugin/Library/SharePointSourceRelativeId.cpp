#include "Ivra.SharePointPlugin/Library/SharePointSourceRelativeId.h"

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"

namespace Ivra::SharePointPlugin {
namespace {

QString withoutSlashes(QString name) {
  while (name.startsWith('/')) name.remove(0, 1);
  while (name.endsWith('/')) name.chop(1);
  return name;
}

std::optional<SharePointSourceRelativeIdType> typeOf(const QString& text) {
  using enum SharePointSourceRelativeIdType;
  for (const auto type : {DefaultDocumentLibrary, DocumentLibrary})
    if (text == NameOf(type) || text == QString::number(static_cast<int>(type))) return type;
  return std::nullopt;
}

}  // namespace

SharePointSourceRelativeId SharePointSourceRelativeId::FromString(const QString& text) {
  const QStringList parts = text.split('|');
  const auto type = typeOf(parts[0]);
  if (!type) throw ArgumentException("Invalid source type " + parts[0]);
  QString site = parts.value(1);
  while (site.endsWith('/')) site.chop(1);
  SharePointSourceRelativeId id{.LibraryType = *type, .SiteUrl = QUrl(site)};
  if (!IsWebAddress(id.SiteUrl)) throw ArgumentException("\"" + site + "\" is no address of a site.");
  id.DocumentLibraryName = withoutSlashes(parts.value(2));
  if (*type == SharePointSourceRelativeIdType::DocumentLibrary && id.DocumentLibraryName.isEmpty())
    throw ArgumentException("The source names no library.");
  return id;
}

QString SharePointSourceRelativeId::DocumentLibraryUrl() const {
  const QString site = SiteUrl.toString();
  return LibraryType == SharePointSourceRelativeIdType::DocumentLibrary ? site + '/' + DocumentLibraryName : site;
}

QString SharePointSourceRelativeId::DocumentLibraryServerRelativePath() const {
  const QString site = SiteUrl.path(QUrl::FullyDecoded);
  if (LibraryType != SharePointSourceRelativeIdType::DocumentLibrary) return site;
  return site + '/' + QUrl::fromPercentEncoding(DocumentLibraryName.toUtf8());
}

}  // namespace Ivra::SharePointPlugin
