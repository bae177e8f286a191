#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"

#include "Ivra.DocumentConversionPlugin/Import/TurnQueue.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/Drives.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/IIvraFolder.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Platform/Engines.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

constexpr Logger logger{"SlideshowImporter"};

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
  static const auto& engine = load<IPdfDrawingEngine>("QtPdfEngine");
  QImage page = engine.Draw(file.ToString(), index, longerSide, most);
  if (page.isNull()) throw InvalidDataException(Res::Get("Documents.PageDamaged"));
  return page;
}

}  // namespace Ivra::DocumentConversionPlugin
