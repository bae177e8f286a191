#include "Ivra.DocumentConversionPlugin/PowerPoint/OfficeConverter.h"

#include <QBuffer>
#include <QImageReader>
#include <QStandardPaths>
#include <map>

#include "Ivra.DocumentConversionPlugin/Import/OwnProgram.h"
#include "Ivra.DocumentConversionPlugin/Import/SlideshowImporter.h"
#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/ProcessLock.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
#include "Ivra.Framework/Storage/Zip/ZipUnpacker.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"
#include "Ivra.Platform/Storage/ApplicationData.h"
#include "Ivra.Platform/Storage/SharedComputer.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

constexpr auto pdfFilter = R"(pdf:impress_pdf_Export:{"ExportHiddenSlides":{"type":"boolean","value":"true"},)"
                           R"("ReduceImageResolution":{"type":"boolean","value":"false"}})";

/// Without the first, a presentation could make us fetch any address, and show any picture on the disk.
constexpr auto safeSettings = R"(<?xml version="1.0" encoding="UTF-8"?>
<oor:items xmlns:oor="http://openoffice.org/2001/registry">
<item oor:path="/org.openoffice.Office.Common/Security/Scripting">
<prop oor:name="BlockUntrustedRefererLinks" oor:op="fuse"><value>true</value></prop>
<prop oor:name="DisableMacrosExecution" oor:op="fuse"><value>true</value></prop>
</item>
</oor:items>
)";

/// LibreOffice keeps each photo unpacked until it has drawn all slides: 24 as they come from a camera take 3 GB. Where
/// they have more bytes than this, it gets none longer than a usual slide is drawn.
constexpr qint64 manyPhotos = 64 << 20;
constexpr int largestPhoto = SlideshowImporter::PageSize;

/// Where one conversion takes place.
struct Workshop {
  FilePath InUse = ApplicationData::LocalCacheFolder() / "office/in-use";
  FilePath Profile = ApplicationData::LocalCacheFolder() / "office/profile";
  FilePath Folder = SharedComputer::UntilBoardCloses(ApplicationData::LocalCacheFolder()) / "office/work";
  FilePath Copy = Folder / "deck.pptx";
  FilePath Result = Folder / "deck.pdf";
};

/// Keeps the profile for one conversion. LibreOffice's processes hold it too: in the moment by which they outlive a
/// program that was ended, they would take the next program's conversion for their own, and do neither.
/// Nothing if another has it for longer than a conversion may take.
Task<std::optional<Disk::ProcessLock>> holdProfileAsync(FilePath file) {
  constexpr Milliseconds pause = 100ms;
  co_await RunInBackground([file] { Disk::CreateFolder(file.Parent()); });
  for (Milliseconds waited{};; waited += pause) {
    const auto hold = co_await RunInBackground([file] { return Disk::ProcessLock::TryTake(file); });
    if (hold || waited >= OfficeConverter::TimeLimit) co_return hold;
    co_await Delay(pause);
  }
}

/// None where LibreOffice can hold them as they are.
std::vector<ZipUnpacker::Entry> photosToShrink(const FilePath& presentation) {
  const ZipUnpacker zip(presentation);
  std::vector<ZipUnpacker::Entry> photos;
  std::ranges::copy_if(zip.Entries(), std::back_inserter(photos), [](const ZipUnpacker::Entry& entry) {
    const QString name = entry.Name.toLower();
    return name.startsWith("ppt/media/") && (name.endsWith(".jpg") || name.endsWith(".jpeg"));
  });
  qint64 size = 0;
  for (const ZipUnpacker::Entry& photo : photos) size += photo.Size;
  return size > manyPhotos ? photos : std::vector<ZipUnpacker::Entry>();
}

/// False for what stays as it is.
bool shrink(const FilePath& presentation, const ZipUnpacker::Entry& photo, const FilePath& file) try {
  constexpr qint64 mostPixels = 250'000'000;  // No camera has more, and a photo may claim any size.
  QByteArray jpeg = ZipUnpacker(presentation).Read(photo);
  QBuffer device(&jpeg);
  device.open(QIODevice::ReadOnly);
  const QImageReader reader(&device, "jpeg");
  const QSize size = reader.size();
  if (std::max(size.width(), size.height()) <= largestPhoto || qint64(size.width()) * size.height() > mostPixels)
    return false;
  const auto turn = reader.transformation();
  device.seek(0);
  QImage image = DecodeImage(device, largestPhoto);
  // Back to how its pixels lay: LibreOffice doesn't heed the tag that turns a photo, but the slide does it.
  if (turn & QImageIOHandler::TransformationRotate90) image = image.transformed(QTransform().rotate(-90));
  image.mirror(turn & QImageIOHandler::TransformationMirror, turn & QImageIOHandler::TransformationFlip);
  image.setDotsPerMeterX(image.dotsPerMeterX() * image.width() / size.width());  // A tiled one keeps its size.
  image.setDotsPerMeterY(image.dotsPerMeterY() * image.height() / size.height());
  Disk::WriteSafely(file, EncodeJpeg(image, {}, 0.95));
  return true;
} catch (const InvalidDataException&) {
  return false;  // LibreOffice leaves out what is damaged.
}

void setUp(const Workshop& shop) {
  Disk::CreateFolder(shop.Profile / "user");
  Disk::WriteSafely(shop.Profile / "user/registrymodifications.xcu", safeSettings);
  Disk::Delete(shop.Folder);
  Disk::CreateFolder(shop.Folder);
}

void copyDeck(const Workshop& shop, const FilePath& presentation, const PowerPointDeck& deck,
              const std::map<QString, FilePath>& photos) {
  if (deck.EmptiedParts.empty() && photos.empty()) return Disk::Copy(presentation, shop.Copy, Disk::IfTaken::Fail);
  ZipWriter copy(presentation);
  for (const auto& [name, xml] : deck.EmptiedParts) copy.CreateEntryFromBytes(xml, name, CompressionLevel::Fastest);
  for (const auto& [name, file] : photos) copy.CreateEntryFromFile(file, name, CompressionLevel::NoCompression);
  copy.Save(shop.Copy);
}

QStringList argumentsFor(const Workshop& shop) {
  return {"--headless",
          "--norestore",
          "-env:UserInstallation=" + shop.Profile.ToUrl().toString(QUrl::FullyEncoded),
          "--convert-to",
          pdfFilter,
          "--outdir",
          shop.Folder.ToString(),
          shop.Copy.ToString()};
}

void collect(const Workshop& shop, size_t slideCount, const FilePath& pdf) {
  if (!Disk::Exists(shop.Result) || ReadPdf(shop.Result).size() != slideCount)
    throw InvalidDataException(Res::Get("Documents.Office.Failed"));
  Disk::CreateFolder(pdf.Parent());
  Disk::Move(shop.Result, pdf, Disk::IfTaken::Replace);
}

Task<> drawAsync(Workshop shop, QString program, FilePath presentation, PowerPointDeck deck, FilePath pdf,
                 std::optional<Disk::ProcessLock> profile) {
  co_await RunInBackground([=] { setUp(shop); });
  const auto large = co_await RunInBackground([=] { return photosToShrink(presentation); });
  std::map<QString, FilePath> photos;  // By their names in the presentation.
  // One by one, as the program's end waits for what has begun.
  for (const ZipUnpacker::Entry& photo : large) {
    const FilePath file = shop.Folder / QString("photo-%1.jpg").arg(photo.Index);
    if (co_await RunInBackground([=] { return shrink(presentation, photo, file); })) photos.emplace(photo.Name, file);
  }
  co_await RunInBackground([=] { copyDeck(shop, presentation, deck, photos); });
  co_await RunOwnProgramAsync(program, argumentsFor(shop), OfficeConverter::TimeLimit,
                              Res::Get("Documents.Office.TooSlow"), profile);
  co_await RunInBackground([shop, count = deck.Data.Slides.size(), pdf] { collect(shop, count, pdf); });
}

}  // namespace

Task<> OfficeConverter::ToPdfAsync(FilePath presentation, PowerPointDeck deck, FilePath pdf, Sdk::Urgency urgency) {
  const auto self = shared_from_this();
  const QString program = QStandardPaths::findExecutable("soffice");
  if (program.isEmpty()) throw NotSupportedException(Res::Get("Documents.Office.Missing"));

  const Subscription turn = co_await _profile.WaitAsync(std::move(urgency));
  const Workshop shop;
  const auto profile = co_await holdProfileAsync(shop.InUse);
  const auto failure = co_await FailureOf(drawAsync(shop, program, presentation, deck, pdf, profile));
  // It may have filled the disk.
  co_await RunInBackground([folder = shop.Folder.ToString()] { QDir(folder).removeRecursively(); });
  if (failure) std::rethrow_exception(failure);
}

}  // namespace Ivra::DocumentConversionPlugin
