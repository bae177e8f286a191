#pragma once
#include <QUrl>

#include "Ivra.Framework/Core/Json/EnumNames.h"

namespace Ivra::SharePointPlugin {

enum class SharePointSourceRelativeIdType { DefaultDocumentLibrary, DocumentLibrary };

constexpr auto NamesOf(SharePointSourceRelativeIdType) {
  using enum SharePointSourceRelativeIdType;
  return Framework::EnumNames<SharePointSourceRelativeIdType>(
      {{DefaultDocumentLibrary, "DefaultDocumentLibrary"}, {DocumentLibrary, "DocumentLibrary"}});
}

/// Which library a source shows: "DocumentLibrary|https://example.sharepoint.com/sites/Fair|Shared Documents".
struct SharePointSourceRelativeId {
  /// Fails for a text of another form.
  static SharePointSourceRelativeId FromString(const QString& text);

  /// The library's address, which names it in logs and is the key of its local copy.
  QString DocumentLibraryUrl() const;
  /// Without escapes: "/sites/Fair/Shared Documents".
  QString DocumentLibraryServerRelativePath() const;
  QString ToString() const { return DocumentLibraryUrl(); }

  SharePointSourceRelativeIdType LibraryType = SharePointSourceRelativeIdType::DefaultDocumentLibrary;
  QUrl SiteUrl;
  QString DocumentLibraryName;  ///< As it stands in the address. Empty for the site's default library.
};

}  // namespace Ivra::SharePointPlugin
