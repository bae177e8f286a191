#include "Ivra.DocumentConversionPlugin/Pdf/PdfiumRenderer.h"

#include <QFileInfo>
#include <QLibrary>
#include <QStandardPaths>

#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Storage/Disk/OpenFile.h"
#include "Ivra.Framework/Storage/StorageExceptions.h"

namespace Ivra::DocumentConversionPlugin::PdfiumRenderer {
namespace {

using Framework::Disk::OpenFile;

QString libraryPath() {
  const QFileInfo office(QStandardPaths::findExecutable("soffice"));
  return office.exists() ? office.canonicalPath() + "/libpdfiumlo.so" : QString();
}

/// PDFium's `FPDF_FILEACCESS`.
struct FileAccess {
  unsigned long Length;
  int (*GetBlock)(void* file, unsigned long position, unsigned char* buffer, unsigned long size);
  void* File;
};

int getBlock(void* file, unsigned long position, unsigned char* buffer, unsigned long size) try {
  const QByteArray block = static_cast<OpenFile*>(file)->ReadAt(qint64(position), qint64(size));
  std::ranges::copy(block, buffer);
  return block.size() == qsizetype(size);
} catch (const std::exception&) {
  return 0;
}

/// No headers come with the library.
class Pdfium {
  QLibrary _library{libraryPath()};

  template <class Function>
  Function* find(const char* name) {
    if (const auto function = _library.resolve(name)) return reinterpret_cast<Function*>(function);
    throw NotSupportedException("PDFium cannot be loaded: " + _library.errorString());
  }

 public:
  Pdfium() { find<void()>("FPDF_InitLibrary")(); }

#define IVRA_FUNCTION(name, ...) std::add_pointer_t<__VA_ARGS__> name = find<__VA_ARGS__>(#name)
  IVRA_FUNCTION(FPDF_LoadCustomDocument, void*(FileAccess*, const char* password));
  IVRA_FUNCTION(FPDF_CloseDocument, void(void*));
  IVRA_FUNCTION(FPDF_GetPageSizeByIndex, int(void* document, int index, double* width, double* height));
  IVRA_FUNCTION(FPDF_LoadPage, void*(void* document, int index));
  IVRA_FUNCTION(FPDF_ClosePage, void(void*));
  IVRA_FUNCTION(FPDFBitmap_CreateEx, void*(int width, int height, int format, void* pixels, int stride));
  IVRA_FUNCTION(FPDFBitmap_Destroy, void(void*));
  IVRA_FUNCTION(FPDF_RenderPageBitmap,
                void(void* bitmap, void* page, int x, int y, int width, int height, int rotation, int flags));
#undef IVRA_FUNCTION
};

constexpr int bgraFormat = 4;
constexpr int drawAnnotations = 0x01;

std::unique_ptr<void, void (*)(void*)> owned(void* handle, void (*close)(void*), const char* what) {
  if (!handle) throw InvalidDataException(QString("PDFium cannot open the %1.").arg(what));
  return {handle, close};
}

/// Whole points count.
QSize pixelsOf(double width, double height) {
  const auto pixels = [](double points) {
    return static_cast<int>(static_cast<float>(std::trunc(std::clamp(points, 1.0, 1e6)) * (300.0 / 72)));
  };
  return Framework::FitWithin({pixels(width), pixels(height)}, LongestSide);
}

}  // namespace

bool IsInstalled() { return QFileInfo::exists(libraryPath()); }

QImage RenderPageBitmap(const FilePath& path, int index, int dpi) {
  static const Pdfium pdfium;

  OpenFile file(path, OpenFile::Mode::Read);
  FileAccess access{static_cast<unsigned long>(file.Size()), getBlock, &file};
  const auto document = owned(pdfium.FPDF_LoadCustomDocument(&access, ""), pdfium.FPDF_CloseDocument, "document");
  const auto page = owned(pdfium.FPDF_LoadPage(document.get(), index), pdfium.FPDF_ClosePage, "page");
  double width = 0;
  double height = 0;
  pdfium.FPDF_GetPageSizeByIndex(document.get(), index, &width, &height);

  QImage image(pixelsOf(width, height), QImage::Format_RGB32);
  image.fill(Qt::white);
  image.setDotsPerMeterX(qRound(dpi / 0.0254));
  image.setDotsPerMeterY(qRound(dpi / 0.0254));
  const auto bitmap =
      owned(pdfium.FPDFBitmap_CreateEx(image.width(), image.height(), bgraFormat, image.bits(), image.width() * 4),
            pdfium.FPDFBitmap_Destroy, "bitmap");
  pdfium.FPDF_RenderPageBitmap(bitmap.get(), page.get(), 0, 0, image.width(), image.height(), 0, drawAnnotations);
  return image;
}

}  // namespace Ivra::DocumentConversionPlugin::PdfiumRenderer
