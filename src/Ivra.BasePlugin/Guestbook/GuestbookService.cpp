#include "Ivra.BasePlugin/Guestbook/GuestbookService.h"

#include <QPainter>

#include "Ivra.Ink/Drawing/RasterizeInk.h"
#include "Ivra.Ink/Format/InkFormat.h"

namespace Ivra::BasePlugin {

using Ink::InkStroke;

GuestbookPages::GuestbookPages(QString stored) : _stored(std::move(stored)) {
  if (_stored.isEmpty()) return;
  for (qsizetype end = _stored.indexOf(u';'); end >= 0; end = _stored.indexOf(u';', end + 1)) _ends.push_back(end);
  _ends.push_back(_stored.size());
}

QString GuestbookPages::operator[](int index) const { return viewOf(index).toString(); }

int GuestbookPages::Find(const QString& page, int near) const {
  if (page.isEmpty()) return near;  // One blank page is like another.
  for (int distance = 0; distance < Count(); ++distance)
    for (const int index : {near - distance, near + distance})
      if (index >= 0 && index < Count() && viewOf(index) == page) return index;
  return near;
}

QStringList GuestbookPages::All() const { return Count() == 0 ? QStringList() : _stored.split(';'); }

QString GuestbookPages::Without(int index) const {
  QString rest = _stored;
  const bool isLast = index == Count() - 1;
  const qsizetype start = isLast && index > 0 ? startOf(index) - 1 : startOf(index);
  return rest.remove(start, _ends[index] - start + (isLast ? 0 : 1));
}

namespace GuestbookService {
namespace {

/// Whether the ink is damaged.
bool drawPage(QPainter& painter, const QString& text, const QRectF& place, QSize book) {
  const GuestbookPage page = DeserializePage(text);
  const QSize pixels(qRound(book.width() * place.width()), book.height());
  const QImage ink = Ink::RasterizeInk(page.Strokes, {book.height() / Ink::UnitsPerSide, QRect({}, pixels)});
  if (!ink.isNull()) painter.drawImage(QPoint(qRound(book.width() * place.x()), 0), ink);
  return page.IsDamaged;
}

}  // namespace

double PageUnitsPerInkUnit(double bookRatio) { return std::max(1.0, RightPage.width() * bookRatio); }

std::vector<InkStroke> Scaled(std::span<const InkStroke> strokes, double factor) {
  std::vector<InkStroke> scaled;
  scaled.reserve(strokes.size());
  for (const InkStroke& stroke : strokes) {
    std::vector<Ink::InkPoint> points(stroke.Points().begin(), stroke.Points().end());
    for (Ink::InkPoint& point : points) {
      point.X = static_cast<float>(point.X * factor);
      point.Y = static_cast<float>(point.Y * factor);
    }
    Ink::InkDrawingAttributes attributes = stroke.DrawingAttributes();
    attributes.Size *= factor;
    scaled.emplace_back(std::move(points), attributes);
  }
  return scaled;
}

QString SerializePage(std::span<const InkStroke> strokes) {
  return strokes.empty() ? QString() : Ink::WriteInkText(strokes);
}

GuestbookPage DeserializePage(const QString& text) {
  if (text.trimmed().isEmpty()) return {};
  try {
    return {Ink::ReadInk(text.toLatin1())};
  } catch (const Ink::DamagedInkException& damage) {
    return {damage.Readable, /*IsDamaged=*/true};
  }
}

GuestbookSpread AddGuestbookNotesToImage(const QImage& background, const QString& left, const QString& right) {
  GuestbookSpread spread{background};
  if (left.isEmpty() && right.isEmpty()) return spread;
  QPainter painter(&spread.Picture);
  const bool isLeftDamaged = drawPage(painter, left, LeftPage, background.size());
  spread.IsDamaged = drawPage(painter, right, RightPage, background.size()) || isLeftDamaged;
  return spread;
}

}  // namespace GuestbookService

}  // namespace Ivra::BasePlugin
