#pragma once
#include "Ivra.BasePlugin/Web/IWebViewCoreContext.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Sdk/Items/IItemExtension.h"

namespace Ivra::BasePlugin {

/// What all instances of a web page or an HTML application share: its settings, its start page, and its files.
class HtmlExtensionBase : public Sdk::IItemExtension, public Sdk::IPluginItemExtension, public IWebViewCoreContext {
 public:
  void Setup(Core::Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;

  WebSettings Web() const override;
  /// Follows the item's metadata, which an editor may have changed.
  void ReadMetadata();
  /// That of an item whose metadata names none.
  QSizeF DefaultViewport() const;

  /// The start page: a site's, or "webview:///" and `LocalPath`. Empty where there is none.
  const QUrl& UriSource() const { return _uriSource; }
  /// Null for a site.
  const std::shared_ptr<IIvraFile>& LocalFile() const { return _localFile; }
  /// Of the start page, from the top of the item's source.
  const QString& LocalPath() const { return _localPath; }

  /// A file of the item's source, open, by the address of a page: "::" in it stands for "..", which the engine would
  /// resolve itself. Null where there is none, and for whatever leads out of the source. An import gets only itself, or
  /// the packed folder that it lies in. With the query "_preview" it is the picture of the item at that path.
  Task<std::shared_ptr<ByteStream>> GetFileStreamAsync(QString path, QString query) const;

 protected:
  virtual Task<> PrepareFromResourceAsync() = 0;

  /// Of the HTML files in the folder the one whose name begins with "index", or else the first. Fails where there is
  /// none.
  static Task<std::shared_ptr<IIvraFile>> ChoosePageAsync(std::shared_ptr<IIvraFolder> folder);
  void SetLocalPage(std::shared_ptr<IIvraFile> file, const QString& path);
  void SetUriSource(const QUrl& address);
  /// The text at that key of the metadata, or else in that side file. A side file that cannot be read is logged.
  Task<QString> ReadAddedTextAsync(QString key, QString sideFile, QString logText) const;

  WebSettings Settings;

 private:
  std::shared_ptr<IIvraFolder> sourceFolder() const;
  /// Never fails.
  Task<std::shared_ptr<IIvraFile>> findFileAsync(QString path) const;

  std::shared_ptr<IIvraFile> _localFile;
  QString _localPath;
  QUrl _uriSource;
};

/// A page of the web, an HTML file, a folder with one, or a link.
class WebExtension final : public HtmlExtensionBase {
 private:
  Task<> PrepareFromResourceAsync() override;
};

/// A folder "….htmlapp" with a "_view.html".
class HtmlAppExtension final : public HtmlExtensionBase {
 private:
  Task<> PrepareFromResourceAsync() override;
};

}  // namespace Ivra::BasePlugin
