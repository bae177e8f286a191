#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"

#include <dlfcn.h>

#include "Ivra.DocumentConversionPlugin/Import/OwnProgram.h"
#include "Ivra.DocumentConversionPlugin/Import/TurnQueue.h"
#include "Ivra.DocumentConversionPlugin/Pdf/ScratchFolder.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.Platform/Engines.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

constexpr Logger logger{"SlideshowImporter"};
constexpr Milliseconds longestDrawing = 10min;

template <class Engine>
const Engine& load(const char* name) try {
  return *static_cast<const Engine*>(Platform::LoadEngine(name));
} catch (const std::runtime_error& failure) {
  logger.Error(QString::fromLocal8Bit(failure.what()));
  throw NotSupportedException(Res::Get("Documents.EngineMissing"));
}

const IPdfFileEngine& fileEngine() {
  static const auto& engine = load<IPdfFileEngine>("QpdfEngine");
  return engine;
}

const IPdfDrawingEngine& drawingEngine() {
  static const auto& engine = load<IPdfDrawingEngine>("QtPdfEngine");
  return engine;
}

/// It lies beside that engine's module.
QString pageProgram() {
  Dl_info module{};
  dladdr(&drawingEngine(), &module);
  return QFileInfo(QFile::decodeName(module.dli_fname)).dir().filePath("kova-page");
}

QImage drawn(const QImage& page) {
  if (page.isNull()) throw InvalidDataException(Res::Get("Documents.PageDamaged"));
  return page;
}

void ensureIsThere(const FilePath& file) {
  if (!Disk::Exists(file)) throw FileNotFoundException(Res::Format("Documents.Gone", file.Name()));
}

}  // namespace

Task<FilePath> PathOnDiskAsync(std::shared_ptr<IIvraFile> file, FilePath copy, Sdk::Urgency urgency) {
  static std::map<quint64, TurnQueue> drives;
  Subscription turn;
  if (const std::optional<FilePath> path = file->DiskPath()) {
    const quint64 drive = co_await RunInBackground([path] { return Disk::DriveOf(*path); });
    if (drive == Disk::OwnDrive()) co_return *path;
    turn = co_await drives[drive].WaitAsync(std::move(urgency));
  }
  co_await RunInBackground([copy] { Disk::CreateFolder(copy.Parent()); });
  co_await FolderAt(copy.Parent())->CreateFileCopyAsync(copy.Name(), NameCollisionOption::ReplaceExisting, file);
  co_return copy;
}

Task<QImage> DrawPdfPageElsewhereAsync(FilePath file, int index, int longerSide, int most) {
  const ScratchFolder scratch;
  const FilePath picture = scratch.Path() / "page.ppm";
  co_await RunInBackground([folder = scratch.Path()] { Disk::CreateFolder(folder); });
  const QStringList arguments{Platform::ApplicationPackage::Current().Version.AsString(),
                              file.ToString(),
                              QString::number(index),
                              QString::number(longerSide),
                              QString::number(most),
                              picture.ToString()};
  co_await RunOwnProgramAsync(pageProgram(), arguments, longestDrawing, Res::Get("Documents.PageDamaged"));
  co_return co_await RunInBackground([picture] { return drawn(QImage(picture.ToString())); });
}

std::vector<PdfPage> ReadPdf(const FilePath& file) {
  const IPdfFileEngine& engine = fileEngine();
  ensureIsThere(file);
  try {
    return engine.Read(file.ToString());
  } catch (const PdfPasswordError&) {
    throw UnauthorizedAccessException(Res::Get("Documents.NeedsPassword"));
  } catch (const PdfExcessError&) {
    throw InvalidDataException(Res::Get("Documents.Excess"));
  } catch (const std::exception&) {
    logger.Warn("Error while reading pdf ", std::current_exception());
    throw InvalidDataException(Res::Get("Documents.Damaged"));
  }
}

FilePath DrawablePdf(const FilePath& file, const FilePath& copy) try {
  return fileEngine().FlattenFields(file.ToString(), copy.ToString()) ? copy : file;
} catch (const std::exception&) {
  ensureIsThere(file);  // It goes when its project closes. Of any other, the renderers may make more.
  logger.Warn("Failed to read the form fields of " + file.Name(), std::current_exception());
  return file;
}

void WritePdf(const std::vector<PdfPart>& parts, const FilePath& file) {
  const IPdfFileEngine& engine = fileEngine();
  try {
    engine.Write(parts, file.ToString());
  } catch (const std::exception& failure) {
    throw IOException(Res::Format("Documents.Export.CannotWrite", QString::fromUtf8(failure.what())));
  }
}

QImage DrawPdfPage(const FilePath& file, int index, int longerSide, int most) {
  return drawn(drawingEngine().Draw(file.ToString(), index, longerSide, most));
}

}  // namespace Ivra::DocumentConversionPlugin
