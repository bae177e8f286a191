#include "Ivra.DocumentConversionPlugin/Import/SlideshowImporter.h"

#include <malloc.h>

#include "Ivra.DocumentConversionPlugin/Pdf/DrawingQueue.h"
#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"
#include "Ivra.DocumentConversionPlugin/Pdf/PdfiumRenderer.h"
#include "Ivra.DocumentConversionPlugin/Pdf/ScratchFolder.h"
#include "Ivra.DocumentConversionPlugin/PowerPoint/OfficeConverter.h"
#include "Ivra.DocumentConversionPlugin/Settings/SettingsControlViewModel.h"
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/Streams/FileStream.h"
#include "Ivra.Sdk/Plugins/ISlideshowIOPlugin.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

Sdk::PoiData hotspotOf(const PdfLink& link) {
  Sdk::PoiData poi;
  link.Area.getRect(&poi.X, &poi.Y, &poi.Width, &poi.Height);
  poi.Args = link.Target;
  if (link.LeadsTo != PdfLink::Kind::Page)
    poi.Type = link.Target.startsWith("http", Qt::CaseInsensitive) && link.LeadsTo == PdfLink::Kind::Address
                   ? PoiActionType::Hyperlink
                   : PoiActionType::OpenFile;
  return poi;
}

SlideshowData slidesOf(const std::vector<PdfPage>& pages) {
  SlideshowData data;
  for (const PdfPage& page : pages) {
    Sdk::SlideshowSlideData slide{.Width = page.Size.width(),
                                  .Height = page.Size.height(),
                                  .Index = static_cast<int>(data.Slides.size()),
                                  .Label = page.Label};
    std::ranges::transform(page.Links, std::back_inserter(slide.Pois), hotspotOf);
    data.Slides.push_back(std::move(slide));
  }
  return data;
}

/// What both sorts of document share: their pages' place in the queue.
class DocumentImport : public Sdk::IImportSlideshowContext, public std::enable_shared_from_this<DocumentImport> {
 public:
  DocumentImport(std::shared_ptr<IIvraFile> file, FilePath workFolder, Sdk::Urgency urgency,
                 std::shared_ptr<DrawingQueue> queue)
      : _file(std::move(file)), _kept(workFolder / "source"), _urgency(std::move(urgency)), _queue(std::move(queue)) {}

  Task<QImage> SketchSlideAsync(int index, int longerSide, Sdk::Urgency urgency) override {
    const auto self = shared_from_this();
    co_return co_await drawAsync(co_await pdfAsync(), index, longerSide, longerSide, urgency);
  }

  Task<> OnFullyPreparedAsync() override {
    return RunInBackground([kept = _kept] {
      Disk::Delete(kept);
      malloc_trim(0);  // The allocator keeps the memory of some pages for the next ones.
    });
  }

 protected:
  /// A file with the document's pages, as soon as there is one.
  virtual Task<FilePath> pdfAsync() = 0;

  /// It is encoded while the next page is drawn.
  Task<QByteArray> drawJpegAsync(FilePath pdf, int index, Sdk::Urgency urgency) const {
    co_return co_await ToJpegAsync(
        co_await drawAsync(pdf, index, SlideshowImporter::PageSize, SlideshowImporter::LargestPageSize, urgency));
  }

  const std::shared_ptr<IIvraFile> _file;
  /// Holds what is needed until all pages are drawn, be it by another import.
  const FilePath _kept;
  const Sdk::Urgency _urgency;
  const std::shared_ptr<DrawingQueue> _queue;

 private:
  Task<QImage> drawAsync(FilePath pdf, int index, int longerSide, int most, Sdk::Urgency urgency) const {
    return _queue->DrawAsync([=] { return DrawPdfPage(pdf, index, longerSide, most); }, std::move(urgency),
                             [=] { return DrawPdfPageElsewhereAsync(pdf, index, longerSide, most); });
  }
};

class PdfImport final : public DocumentImport {
 public:
  using DocumentImport::DocumentImport;

  Task<> FetchAsync() override {
    const auto self = SharedFrom(this);
    co_await _path.GetAsync();
  }

  Task<SlideshowData> ReadAsync() override {
    const auto self = SharedFrom(this);
    const FilePath pdf = co_await _path.GetAsync();
    co_return co_await RunInBackground([pdf] { return slidesOf(ReadPdf(pdf)); });
  }

  Task<QByteArray> RenderSlideAsJpgAsync(int index, std::optional<int> dpi, Sdk::Urgency urgency) override {
    const auto self = SharedFrom(this);
    const auto draw = [&](const FilePath& pdf) { return drawAsConfiguredAsync(pdf, index, dpi, urgency); };
    const FilePath original = co_await _path.GetAsync();
    const Task<FilePath> drawable = _drawable.GetAsync();
    if (!drawable.IsDone()) {  // Most files have no form fields: the first page need not wait for that to be known.
      const Task<QByteArray> early = draw(original);
      co_await FailureOf(early);
      if (co_await drawable == original) co_return co_await early;
    }
    co_return co_await draw(co_await drawable);
  }

 private:
  /// Without what was filled into a form: that takes a copy of the whole file.
  Task<FilePath> pdfAsync() override { return _path.GetAsync(); }

  Task<QByteArray> drawAsConfiguredAsync(FilePath pdf, int index, std::optional<int> dpi, Sdk::Urgency urgency) {
    const auto self = SharedFrom(this);
    const PdfConfig config = PdfConfig::Current();
    if (!config.UsesPdfium()) co_return co_await drawJpegAsync(pdf, index, urgency);
    const Task<QImage> drawing = _queue->DrawAsync(
        [=, dpi = dpi.value_or(config.Dpi)] { return PdfiumRenderer::RenderPageBitmap(pdf, index, dpi); }, urgency);
    const std::exception_ptr failure = co_await FailureOf(drawing);
    if (!failure) co_return co_await ToJpegAsync(co_await drawing, std::nullopt, 0.75);
    Logger("SlideshowImporter").Error("Failed to render slide using Pdfium", failure);
    co_return co_await drawJpegAsync(pdf, index, urgency);
  }

  Task<FilePath> makeDrawableAsync() {
    const FilePath pdf = co_await _path.GetAsync();
    co_return co_await RunInBackground([pdf, copy = _scratch.Path() / "flat.pdf"] { return DrawablePdf(pdf, copy); });
  }

  const ScratchFolder _scratch;
  AsyncLazy<FilePath> _path{[this] { return PathOnDiskAsync(_file, _scratch.Path() / "document", _urgency); }};
  AsyncLazy<FilePath> _drawable{[this] { return makeDrawableAsync(); }};
};

/// The structure is our own reading; the pictures are the pages of a PDF that LibreOffice makes, once.
class PowerPointImport final : public DocumentImport {
 public:
  PowerPointImport(std::shared_ptr<IIvraFile> file, FilePath workFolder, Sdk::Urgency urgency,
                   std::shared_ptr<DrawingQueue> queue, std::shared_ptr<OfficeConverter> office)
      : DocumentImport(std::move(file), std::move(workFolder), std::move(urgency), std::move(queue)),
        _office(std::move(office)) {}

  Task<> FetchAsync() override {
    const auto self = SharedFrom(this);
    co_await _file->OpenStreamForReadAsync();
  }

  Task<SlideshowData> ReadAsync() override {
    const auto self = SharedFrom(this);
    co_return (co_await _deck.GetAsync()).Data;
  }

  Task<QByteArray> RenderSlideAsJpgAsync(int index, std::optional<int>, Sdk::Urgency urgency) override {
    const auto self = SharedFrom(this);
    co_return co_await drawJpegAsync(co_await pdfAsync(), index, urgency);
  }

 private:
  Task<FilePath> pdfAsync() override { return _pdf.GetAsync(); }

  Task<PowerPointDeck> readDeckAsync() {
    const auto stream = co_await _file->OpenStreamForReadAsync();
    const Framework::BlockingReader deck = stream->Blocking();
    co_return co_await ReadDisk(deck.Place, [deck] { return ReadPowerPoint(deck); });
  }

  Task<FilePath> convertAsync() {
    const FilePath pdf = _kept / "slides.pdf";  // An earlier run may have left it.
    if (co_await RunInBackground([pdf] { return Disk::Exists(pdf); })) co_return pdf;
    const PowerPointDeck deck = co_await _deck.GetAsync();
    const ScratchFolder scratch;
    const FilePath path = co_await PathOnDiskAsync(_file, scratch.Path() / "document", _urgency);
    co_await _office->ToPdfAsync(path, deck, pdf, _urgency);
    co_return pdf;
  }

  std::shared_ptr<OfficeConverter> _office;
  AsyncLazy<PowerPointDeck> _deck{[this] { return readDeckAsync(); }};
  AsyncLazy<FilePath> _pdf{[this] { return convertAsync(); }};
};

bool isPdf(const IIvraFile& file) {
  return file.FileType() == u".pdf" ||
         (file.PreferedFormat().compare("pdf", Qt::CaseInsensitive) == 0 && file.SupportFormat("pdf"));
}

}  // namespace

SlideshowImporter::SlideshowImporter()
    : _queue(std::make_shared<DrawingQueue>()), _office(std::make_shared<OfficeConverter>()) {}

void SlideshowImporter::Initialize(Sdk::SlideshowIOPluginInfo& info) {
  ScratchFolder::SweepLater();
  info.Name = Res::Get("Documents.PluginName");
  info.SettingsPanel =
      Sdk::ViewInfo::Of<SettingsControlViewModel>("qrc:/Ivra/DocumentConversionPlugin/Settings/SettingsControl.qml");
}

std::shared_ptr<Sdk::IImportSlideshowContext> SlideshowImporter::Open(std::shared_ptr<IIvraFile> document,
                                                                      FilePath workFolder, Sdk::Urgency urgency) {
  if (isPdf(*document)) return std::make_shared<PdfImport>(document, workFolder, urgency, _queue);
  return std::make_shared<PowerPointImport>(document, workFolder, urgency, _queue, _office);
}

}  // namespace Ivra::DocumentConversionPlugin
