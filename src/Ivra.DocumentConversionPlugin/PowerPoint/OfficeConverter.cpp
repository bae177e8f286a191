#include "Ivra.DocumentConversionPlugin/PowerPoint/OfficeConverter.h"

#include <QScopeGuard>
#include <QStandardPaths>

#include "Ivra.DocumentConversionPlugin/Import/OwnProgram.h"
#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/Disk/ProcessLock.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"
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

void setUp(const Workshop& shop, const FilePath& presentation, const PowerPointDeck& deck) {
  Disk::CreateFolder(shop.Profile / "user");
  Disk::WriteSafely(shop.Profile / "user/registrymodifications.xcu", safeSettings);
  Disk::Delete(shop.Folder);
  Disk::CreateFolder(shop.Folder);
  if (deck.EmptiedParts.empty()) return Disk::Copy(presentation, shop.Copy, Disk::IfTaken::Fail);
  ZipWriter copy(presentation);
  for (const auto& [name, xml] : deck.EmptiedParts) copy.CreateEntryFromBytes(xml, name, CompressionLevel::Fastest);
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
  const auto tidyUp = qScopeGuard([&] { QDir(shop.Folder.ToString()).removeRecursively(); });
  if (!Disk::Exists(shop.Result) || ReadPdf(shop.Result).size() != slideCount)
    throw InvalidDataException(Res::Get("Documents.Office.Failed"));
  Disk::CreateFolder(pdf.Parent());
  Disk::Move(shop.Result, pdf, Disk::IfTaken::Replace);
}

}  // namespace

Task<> OfficeConverter::ToPdfAsync(FilePath presentation, PowerPointDeck deck, FilePath pdf, Sdk::Urgency urgency) {
  const auto self = shared_from_this();
  const QString program = QStandardPaths::findExecutable("soffice");
  if (program.isEmpty()) throw NotSupportedException(Res::Get("Documents.Office.Missing"));

  const Subscription turn = co_await _profile.WaitAsync(std::move(urgency));
  const Workshop shop;
  const auto profile = co_await holdProfileAsync(shop.InUse);
  co_await RunInBackground([=] { setUp(shop, presentation, deck); });
  co_await RunOwnProgramAsync(program, argumentsFor(shop), TimeLimit, Res::Get("Documents.Office.TooSlow"), profile);
  co_await RunInBackground([shop, count = deck.Data.Slides.size(), pdf] { collect(shop, count, pdf); });
}

}  // namespace Ivra::DocumentConversionPlugin
