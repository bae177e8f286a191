#pragma once
#include "Ivra.Core.UI/Services/App/BoardItems.h"

class QMimeData;

namespace Ivra::Platform {
struct GraphicsCaptureItem;
}

namespace Ivra::Core::UI {

/// Brings content into the project. Each new item is put on the board, unless it is of no known kind; its file comes
/// when the board prepares it.
class Importing {
  using ShownFrom = BoardItems::ShownFrom;

 public:
  Importing(const ProjectLife& life, const BoardItems& board) : _life(life), _board(board) {}

  /// Fails for a folder.
  void ImportStoreItem(const std::shared_ptr<IIvraStoreItem>& item, bool move = false, ShownFrom from = {}) const;
  /// Copies, fanned out on the board. The user is told which cannot go there.
  void ImportFiles(const std::vector<std::shared_ptr<IIvraFile>>& files) const { fanOut(files, {}, {}); }
  /// With the address that it comes from, `ImportFileUrl` finds it there.
  void ImportStream(std::shared_ptr<Framework::ByteStream> stream, const QString& name, ShownFrom from = {},
                    const QUrl& origin = {}) const;
  void ImportCameraCaptureFile(const std::shared_ptr<IIvraFile>& file) const;
  void ImportGraphicsCaptureItem(const Platform::GraphicsCaptureItem& capture) const;

  /// A download, which is not shown. Null where that is no document that can be downloaded.
  std::shared_ptr<Item> ImportFileUrl(const QUrl& url, const QString& name = {}, std::optional<qint64> size = {},
                                      std::optional<Sdk::DownloadGuard> guard = {}) const;
  /// A download or a link. May give null.
  std::shared_ptr<Item> ImportUrl(const QUrl& url, ShownFrom from = {}) const;

  /// The first that it has of files, a picture, a link, and a text that is an address. It is read before this returns.
  /// Where it has none, the user is told. All lies around the relative position to which it was dropped.
  Task<> ImportDataPackageAsync(const QMimeData* package, std::optional<QPointF> droppedAt = {}) const;
  Task<> ImportClipboardAsync() const;

  // Captures are kept apart from the imported items.
  void ImportCapture(const std::shared_ptr<IIvraFile>& file, const QString& baseName, ShownFrom from = {},
                     JsonObject data = {}) const;
  /// A picture of its current page, with what is attached to it.
  void Capture(const BoardItems::Shown& shown, ShownFrom from = {}) const;

  /// Closes its instances. Its file goes with the next save.
  void RemoveImportedItem(const std::shared_ptr<Item>& item) const;

 private:
  ItemImportedSource& imported() const { return _life.RequireProject()->Imported(); }
  std::shared_ptr<Item> show(std::shared_ptr<Item> item, ShownFrom from = {}, JsonObject data = {}) const;
  /// `leftOut` names what came with them and is no file.
  void fanOut(const std::vector<std::shared_ptr<IIvraFile>>& files, QStringList leftOut,
              std::optional<QPointF> middle) const;
  Task<> importFilesAsync(QList<QUrl> addresses, std::optional<QPointF> middle) const;
  Task<> importPictureAsync(Task<QByteArray> encoded, ShownFrom from) const;
  std::shared_ptr<Item> importIfWebAddress(const QUrl& address, ShownFrom from) const;

  const ProjectLife& _life;
  const BoardItems& _board;
};

}  // namespace Ivra::Core::UI
