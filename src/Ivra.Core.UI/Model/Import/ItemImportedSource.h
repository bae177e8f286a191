#pragma once
#include <deque>

#include "Ivra.Core.UI/Model/Import/ItemImportSourceBase.h"

// Each creator gives an item that is not loaded yet: nothing is copied until it is.
namespace Ivra::Core::UI {

/// Files, pictures and web addresses that the user brings along.
class ItemImportedSource final : public ItemImportSourceBase {
 public:
  explicit ItemImportedSource(const std::shared_ptr<Project>& project)
      : ItemImportSourceBase(project, ItemRelativeOriginType::Imported, "imported") {}

  std::shared_ptr<Item> CreateFileImportItem(const std::shared_ptr<IIvraFile>& file, bool move = false);
  std::shared_ptr<Item> CreateCameraCaptureItem(const std::shared_ptr<IIvraFile>& file) {
    return CreateFileImportItem(file);
  }
  std::shared_ptr<Item> CreateBitmapImportItem(std::shared_ptr<ByteStream> bitmap);
  std::shared_ptr<Item> CreateGraphicsCaptureImportItem(const Platform::GraphicsCaptureItem& capture);

  /// A download where the address names a document that can be imported so, else a link.
  /// Null for SharePoint's sites, which would answer with their sign-in page.
  std::shared_ptr<Item> CreateUriImportItem(const QUrl& uri);
  /// A download under that name, or else the address's own. Null where that is no document that can be imported so.
  std::shared_ptr<Item> CreateUriFileImportItem(const QUrl& uri, QString fileName = {},
                                                std::optional<qint64> expectedSize = {},
                                                std::optional<Sdk::DownloadGuard> guard = {});
  /// Both give the item that came from exactly that address, if there is one.
  std::shared_ptr<Item> GetOrCreateUriImportItem(const QUrl& uri);
  std::shared_ptr<Item> GetOrCreateUriFileImportItem(const QUrl& uri, const QString& fileName = {},
                                                     std::optional<qint64> expectedSize = {},
                                                     std::optional<Sdk::DownloadGuard> guard = {});

 private:
  std::shared_ptr<MetadataContainer> describeOrigin(const QUrl& uri) const;
  std::shared_ptr<Item> findByOrigin(const QUrl& uri) const;
  Task<std::shared_ptr<IIvraFile>> importInTurnAsync(QString server, ImportLoader loader, ImportTarget target);
  Task<Subscription> waitForTurnAsync(QString server);

  struct Turns {
    int Taken = 0;
    std::deque<TaskSource<>> Waiting;
  };
  std::map<QString, Turns> _turns;  // Of strangers' files, by their server.
};

/// Pictures taken of items on the board. Each is named for its time: "Chart_24.05.17_14h05.jpg".
class ItemCapturesSource final : public ItemImportSourceBase {
 public:
  explicit ItemCapturesSource(const std::shared_ptr<Project>& project)
      : ItemImportSourceBase(project, ItemRelativeOriginType::Captured, "captures") {}

  std::shared_ptr<Item> CreateFileCaptureItem(const std::shared_ptr<IIvraFile>& file, const QString& baseName);
  std::shared_ptr<Item> CreateItemViewCaptureItem(RenderItemView render, const QString& baseName);
};

}  // namespace Ivra::Core::UI
