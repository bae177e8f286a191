#include "Ivra.DocumentConversionPlugin/Export/SlideshowExporter.h"

#include <QPainter>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.DocumentConversionPlugin/Export/AddEach.h"
#include "Ivra.DocumentConversionPlugin/Export/PdfComposition.h"
#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IIvraFile.h"
#include "Ivra.Framework/Storage/Streams/FileStream.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Export/IExportableItemPlugin.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

using Instance = SlideshowExporter::Instance;
using Helper = SlideshowExporter::Helper;

// Of the longer side, in pixels.
constexpr int slidePictureSize = 1600;
constexpr int webPictureSize = 1280;
constexpr double smallestOverlay = 1600;
constexpr double largestOverlay = 4096;

constexpr qint64 copyStep = 1 << 20;
constexpr double pointsInAWebPixel = 72.0 / 96;

/// However many pixels a wall has, the paper is no larger than that of a slide.
double pointsInACoverPixel(QSize cover) {
  return std::min(1.0, 1.0 * slidePictureSize / std::max(cover.width(), cover.height()));
}

/// Null where the instance has no file format of its own.
Sdk::IExportableItemPlugin* pluginOf(const IItemInstance& instance) {
  return dynamic_cast<Sdk::IExportableItemPlugin*>(instance.Item()->ExtensionInfo().Plugin.get());
}

/// In lower case, without its dot.
QString extensionOf(const IItemInstance& instance) {
  const auto* const plugin = pluginOf(instance);
  return plugin ? plugin->GetInstanceExportExtension(instance).remove('.').toLower() : QString();
}

Task<> addPagePictureAsync(PdfComposition& pdf, InstancePage page, Helper helper) {
  const auto* const plugin = pluginOf(*page.Instance);
  const QImage picture = co_await helper->RenderPageAsync(page, plugin ? plugin->PictureSize() : slidePictureSize);
  if (picture.isNull()) throw InvalidOperationException(Res::Get("Documents.Export.NoPicture"));
  const bool isLossless = extensionOf(*page.Instance) == u"png";
  co_await pdf.AddPackedAsync(co_await RunInBackground([=] { return Pack(picture, isLossless); }));
}

// A PDF with what was done to it on the board.

int quarterTurnOf(const IItemInstance& instance) {
  return instance.Orientation() % 90 == 0 ? instance.Orientation() : 0;
}

QSize overlaySize(QSizeF page, int turn) {
  if (turn % 180 != 0) page.transpose();
  const double longer = std::clamp(std::max(page.width(), page.height()), smallestOverlay, largestOverlay);
  return page.scaled(longer, longer, Qt::KeepAspectRatio).toSize().expandedTo({1, 1});
}

Task<PdfFilePages> annotateAsync(FilePath file, Instance instance, Helper helper, std::stop_token token) {
  const std::vector<PdfPage> pages = co_await RunInBackground([file] { return ReadPdf(file); });
  PdfFilePages result{.Path = file.ToString(), .Turn = quarterTurnOf(*instance)};
  for (int index = 0; index < std::ssize(pages); ++index) {
    const auto page = instance->FindPage(QString::number(index));
    if (!page || (page->Annotation()->IsEmpty() && page->Instances().empty())) continue;
    ThrowIfStopped(token);
    const PageOverlay ink =
        co_await helper->GetAnnotationAndStickedItemsAsImageAsync(page, overlaySize(pages[index].Size, result.Turn));
    if (!ink.Picture.isNull()) result.Overlays[index] = co_await RunInBackground([ink] { return ToOverlay(ink); });
  }
  co_return result;
}

// Merging.

/// By the very road on which it would leave alone.
Task<> addInstanceAsync(PdfComposition& pdf, Instance instance, ExportData part, Helper helper) {
  if (extensionOf(*instance) == u"pdf") {
    const FilePath file = co_await pdf.NewScratchFileAsync();
    const auto stream = co_await Framework::FileStream::OpenAsync(file, Framework::Disk::OpenFile::Mode::CreateNew);
    part.Stream = stream;
    co_await pluginOf(*instance)->ExportInstanceAsync(part, instance, helper);
    if (stream->Size() > 0 && co_await RunInBackground([file] { return !ReadPdf(file).empty(); }))
      co_return pdf.Add(PdfFilePages{.Path = file.ToString()});
  }
  co_await addPagePictureAsync(pdf, InstancePage::CurrentOf(instance), helper);
}

// Web pages.

Task<QImage> renderWebPageAsync(InstancePage page, int size, Helper helper) {
  const QImage picture = co_await helper->RenderPageAsync(page, size);
  if (picture.isNull()) throw InvalidOperationException(Res::Get("Documents.Export.NoWebPage"));
  co_return picture;
}

Task<> addWebPageAsync(PdfComposition& pdf, InstancePage page, Helper helper) {
  co_await pdf.AddPictureAsync(co_await renderWebPageAsync(page, webPictureSize, helper), pointsInAWebPixel);
}

/// In points.
QRectF buttonOn(const QImage& page) {
  const QSizeF size = QSizeF(page.size()) * pointsInAWebPixel;
  return {size.width() / 2 - 100, size.height() / 2 - 35, 200, 70};
}

QImage withButton(QImage page, QColor color, const QString& label) {
  page.convertTo(QImage::Format_ARGB32_Premultiplied);
  page.setDevicePixelRatio(1);
  const QRectF button = buttonOn(page);
  QPainter painter(&page);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.scale(1 / pointsInAWebPixel, 1 / pointsInAWebPixel);
  color.setAlpha(102);
  painter.setPen(Qt::NoPen);
  painter.setBrush(color);
  painter.drawRoundedRect(button, 15, 15);

  painter.setPen(Qt::white);
  const auto write = [&](const QString& text, const QString& family, int size, double indent) {
    QFont font(family);
    font.setPixelSize(size);
    painter.setFont(font);
    painter.drawText(button.adjusted(indent, 0, 0, 0), Qt::AlignVCenter, text);
  };
  write("ads_click", "Material Icons", 30, 28);
  write(label, "Inter", 22, 68);
  painter.end();
  return page;
}

}  // namespace

Task<> SlideshowExporter::AddAnnotationToPdfAsync(std::shared_ptr<IIvraFile> file, ExportData data, Instance instance,
                                                  Helper helper) {
  const std::stop_token token = data.Progress.CancellationToken;
  if (!instance->HasAttachedItems() && !instance->HasAnnotation() && quarterTurnOf(*instance) == 0) {
    const auto unchanged = co_await file->OpenStreamForReadAsync();
    const auto size = static_cast<double>(unchanged->Size());
    for (QByteArray bytes; !(bytes = co_await unchanged->ReadAsync(copyStep, token)).isEmpty();) {
      co_await data.Stream->WriteAsync(std::move(bytes));
      data.Progress.Report({}, static_cast<double>(unchanged->Position()) / size);
    }
    co_return;
  }
  PdfComposition pdf;
  const FilePath source = co_await PathOnDiskAsync(file, co_await pdf.NewScratchFileAsync());
  pdf.Add(co_await annotateAsync(source, instance, helper, token));
  co_await pdf.SaveAsync(data.Stream, token);
}

Task<> SlideshowExporter::ExportSlidesToPdfAsync(Instance instance, int slideCount, ExportData data, Helper helper) {
  PdfComposition pdf;
  co_await AddEachAsync(slideCount, data, [&](int index) {
    return OrSkipAsync(addPagePictureAsync(pdf, {instance, QString::number(index)}, helper), data,
                       Res::Format("Documents.Export.PageOf", index + 1, instance->Name()),
                       QString("Failed to add image to pdf page %1").arg(index));
  });
  co_await pdf.SaveAsync(data.Stream, data.Progress.CancellationToken);
}

Task<> SlideshowExporter::ConcatInstancesToPdfAsync(ItemInstances instances, QImage cover, ExportData data,
                                                    Helper helper) {
  PdfComposition pdf;
  if (!cover.isNull()) co_await pdf.AddPictureAsync(cover, pointsInACoverPixel(cover.size()));
  const auto count = static_cast<int>(instances.size());
  const std::exception_ptr failure = co_await FailureOf(AddEachAsync(count, data, [&](int index) {
    const Instance& instance = instances[index];
    return OrSkipAsync(addInstanceAsync(pdf, instance, PartOf(data, index, count), helper), data, instance->Name(),
                       "failed to concat item in pdf : " + instance->Item()->Name());
  }));
  if (failure && (cover.isNull() || IsCancellation(failure))) std::rethrow_exception(failure);
  co_await pdf.SaveAsync(data.Stream, data.Progress.CancellationToken);
}

Task<> SlideshowExporter::ExportWebUriAsync(QUrl address, QImage picture, ExportData data, Theme theme) {
  if (picture.isNull()) throw InvalidOperationException(Res::Get("Documents.Export.NoWebPage"));
  const QImage page =
      co_await RunInBackground([=] { return withButton(picture, theme.DarkColor, Res::Get("webExporter.openLink")); });
  const QString link = address.toString(QUrl::RemoveUserInfo | QUrl::FullyEncoded);
  const std::vector<PdfLink> links{{buttonOn(page), PdfLink::Kind::Address, link}};
  PdfComposition pdf;
  co_await pdf.AddPictureAsync(page, pointsInAWebPixel, links);
  co_await pdf.SaveAsync(data.Stream, data.Progress.CancellationToken);
}

Task<> SlideshowExporter::ExportWebUriAsync(Instance instance, QUrl address, ExportData data, Helper helper,
                                            std::optional<int> size) {
  if (!size) {
    const QSize standard = helper->GetDefaultExportSize(instance);
    size = std::max(standard.width(), standard.height());
  }
  const QImage picture = co_await renderWebPageAsync(InstancePage::CurrentOf(instance), *size, helper);
  co_await ExportWebUriAsync(address, picture, data, instance->Item()->Theme());
}

Task<> SlideshowExporter::ExportLocalWebAsync(Instance instance, ExportData data, Helper helper) {
  QStringList pages = instance->Data().GetValue<QStringList>("web.pages");
  if (pages.isEmpty()) pages.append(instance->CurrentPageId());
  PdfComposition pdf;
  co_await AddEachAsync(static_cast<int>(pages.size()), data, [&](int index) {
    return OrSkipAsync(addWebPageAsync(pdf, {instance, pages[index]}, helper), data,
                       Res::Format("Documents.Export.PageOf", index + 1, instance->Name()),
                       "Failed to add the web page " + pages[index]);
  });
  co_await pdf.SaveAsync(data.Stream, data.Progress.CancellationToken);
}

}  // namespace Ivra::DocumentConversionPlugin
