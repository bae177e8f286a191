#pragma once
#include <QUrl>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Platform/ScreenCapture/IScreenCapture.h"
#include "Ivra.Sdk/Import/DownloadGuard.h"
#include "Ivra.Sdk/Items/ItemProgressInfo.h"

namespace Ivra::Framework {
class HttpClientService;
}

namespace Ivra::Core::UI {

/// Where an import goes. If the name is taken, the file gets a similar one.
struct ImportTarget {
  std::shared_ptr<IIvraFolder> Folder;
  QString FileName;
  ItemProgressInfo Progress;
  /// On this computer: takes the file where the folder lies in a cloud that does not. Null where the file is there to
  /// stay. Else its original stays, too, until the project is saved.
  std::shared_ptr<IIvraFolder> Shelter = {};
};

/// One way to bring one input into a project's folder.
struct ImportLoader {
  Logger Log;
  /// Gives the new file. A failure or a cancellation leaves nothing behind.
  std::function<Task<std::shared_ptr<IIvraFile>>(ImportTarget)> ImportAsync;
  /// Where the file was, if the import takes the user's only copy away. Where the project lies in a cloud, that goes
  /// only when the project is saved; where its disk is away, it stays.
  std::optional<FilePath> TakenFrom = {};
  /// What a copy is made of, to be shown until it is there.
  std::shared_ptr<IIvraFile> Original = {};
  /// No user has chosen its name: a colleague's next one would be called the same.
  bool IsNamedHere = false;
};

ImportLoader CopyFileImportLoader(std::shared_ptr<IIvraFile> file);
ImportLoader MoveFileImportLoader(std::shared_ptr<IIvraFile> file);
/// Into any storage. The original goes only once the file is whole in its new place; gives the file there.
Task<std::shared_ptr<IIvraFile>> MoveFileAsync(std::shared_ptr<IIvraFile> file, std::shared_ptr<IIvraFolder> folder,
                                               QString name);
/// For the pool: undoes that move. Where its place is gone, as a drive may be, the file goes among the user's
/// documents.
void GiveBack(const FilePath& file, const FilePath& takenFrom);
/// From the stream's position on. Gives up when a read takes more than a minute.
ImportLoader StreamItemLoader(std::shared_ptr<ByteStream> stream);
/// Encodes the picture anew: as a PNG if the file's name says so, else as a JPEG.
ImportLoader BitmapImportLoader(std::shared_ptr<ByteStream> bitmap);
/// Writes a link file.
ImportLoader UriLinkImportLoader(QUrl uri);
/// Downloads. `expectedSize` serves the progress where the server names none.
ImportLoader UriFileImportLoader(std::shared_ptr<Framework::HttpClientService> http, QUrl uri,
                                 std::optional<qint64> expectedSize = {}, std::optional<Sdk::DownloadGuard> guard = {});

/// Writes a JPEG of an item's view into the stream.
using RenderItemView = std::function<Task<>(std::shared_ptr<ByteStream>)>;
ImportLoader CaptureItemViewLoader(RenderItemView render);
/// Gives up when the picture takes more than two seconds.
ImportLoader GraphicsCaptureItemLoader(Platform::GraphicsCaptureItem item);

}  // namespace Ivra::Core::UI
