#pragma once
#include <QImage>
#include <QMargins>
#include <QRectF>
#include <QString>
#include <map>
#include <stdexcept>
#include <variant>
#include <vector>

// Between the plug-in and its modules, which are C++17 and know nothing else of ours. Each module exports one object,
// `const I…Engine* const IvraEngine`. All calls wait for the disk. Lengths are in points, on the page as it is shown:
// cropped, turned, and from its top left corner.
namespace Ivra::DocumentConversionPlugin {

struct PdfLink {
  enum class Kind { Page, Address, File };

  QRectF Area;
  Kind LeadsTo = Kind::Page;
  /// A page's index, an address or a file's name.
  QString Target;
};

struct PdfPage {
  QSizeF Size;
  /// What the document calls it, as "iv" or "A-3"; empty where it says nothing.
  QString Label;
  std::vector<PdfLink> Links;
};

/// A page that a picture fills.
struct PdfPicturePage {
  QSizeF Size;
  QSize Pixels;
  /// A JPEG in colour, or the rows of a `PdfOverlay`.
  QString Path;
  bool IsJpeg = true;
  /// Addresses only.
  std::vector<PdfLink> Links;
};

/// A transparent picture that is stretched over a page and its margins. Both planes are rows without padding, packed by
/// zlib.
struct PdfOverlay {
  QSize Pixels;
  QByteArray Rgb;
  QByteArray Alpha;
  /// How many of its pixels lie around the page, which grows by them.
  QMargins Margins;
};

/// All pages of a file.
struct PdfFilePages {
  QString Path;
  /// Clockwise, on top of each page's own turn; a multiple of 90 degrees.
  int Turn = 0;
  /// By page index; laid on after the turn.
  std::map<int, PdfOverlay> Overlays;
};

using PdfPart = std::variant<PdfPicturePage, PdfFilePages>;

struct PdfPasswordError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// A small file can be made to fill the memory: reading stopped in time.
struct PdfExcessError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// Reads and writes the structure of files, on any number of threads. Damage is a `std::exception`.
class IPdfFileEngine {
 public:
  virtual std::vector<PdfPage> Read(const QString& path) const = 0;
  /// Writes a copy in which the form fields are part of their pages. The drawing engines know no forms, and would leave
  /// them white. False, and no copy, where the file has no fields.
  virtual bool FlattenFields(const QString& path, const QString& copy) const = 0;
  /// A lone file keeps all that it has besides pages, such as its outline.
  virtual void Write(const std::vector<PdfPart>& parts, const QString& path) const = 0;

 protected:
  ~IPdfFileEngine() = default;
};

class IPdfDrawingEngine {
 public:
  /// On white paper, with that many pixels on the longer side. Paper that is too large for them gets 150 to the inch,
  /// up to `most` of them. Null where the page cannot be drawn.
  virtual QImage Draw(const QString& path, int index, int longerSide, int most) const = 0;

 protected:
  ~IPdfDrawingEngine() = default;
};

}  // namespace Ivra::DocumentConversionPlugin
