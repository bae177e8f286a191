#pragma once
#include <QImage>
#include <QRectF>

#include "Ivra.Ink/Strokes/InkStroke.h"
#include "Ivra.Sdk/Export/IGuestbookExporter.h"

namespace Ivra::BasePlugin {

/// The ink of one page. 1,000 units are the book's height, and x counts from the page's own left edge.
struct GuestbookPage {
  std::vector<Ink::InkStroke> Strokes;
  /// Some of the stored ink could not be read.
  bool IsDamaged = false;
};

/// All pages of a book, as its project stores them: one text with ";" between them. Each is the Base64 text of its ink,
/// or empty. Cheap to copy.
class GuestbookPages {
 public:
  GuestbookPages() = default;
  /// For the pool: the text of a full book has megabytes.
  explicit GuestbookPages(QString stored);

  int Count() const { return static_cast<int>(_ends.size()); }
  QString operator[](int index) const;
  QStringList All() const;
  /// Where that page stands, as near as possible to the given place; or that place, where it is gone.
  int Find(const QString& page, int near) const;

  // The stored text after a change.
  QString With(const QString& page) const { return Count() == 0 ? page : _stored + ';' + page; }
  QString Without(int index) const;

 private:
  QStringView viewOf(int index) const {
    return QStringView(_stored).sliced(startOf(index), _ends[index] - startOf(index));
  }
  qsizetype startOf(int index) const { return index == 0 ? 0 : _ends[index - 1] + 1; }

  QString _stored;
  std::vector<qsizetype> _ends;
};

// All for the pool.
namespace GuestbookService {

// Where both pages lie in the book, in fractions of it.
inline constexpr QRectF LeftPage{0.007, 0, 0.493, 1};
inline constexpr QRectF RightPage{0.5, 0, 0.493, 1};

/// How many of a page's units one unit of the ink on its site is long. Ink counts 1,000 along the longer side of its
/// site, which in a very wide book is not the height. `bookRatio` is the book's width over its height.
double PageUnitsPerInkUnit(double bookRatio);
std::vector<Ink::InkStroke> Scaled(std::span<const Ink::InkStroke> strokes, double factor);

QString SerializePage(std::span<const Ink::InkStroke> strokes);
/// Of a damaged page, what can be read.
GuestbookPage DeserializePage(const QString& text);

GuestbookSpread AddGuestbookNotesToImage(const QImage& background, const QString& left, const QString& right);

}  // namespace GuestbookService

}  // namespace Ivra::BasePlugin
