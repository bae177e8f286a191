#include "Ivra.Framework/Imaging/PathData.h"

#include <QTransform>
#include <QtMath>
#include <charconv>

namespace Ivra::Framework {
namespace {

constexpr double largestNumber = 1e7;

/// An elliptic arc from the path's end, given by where it ends rather than by its centre.
void addArc(QPainterPath& path, QSizeF radii, double tilt, bool isLarge, bool isClockwise, QPointF end) {
  if (std::min(radii.width(), radii.height()) < 1 / largestNumber) return path.lineTo(end);

  // Seen through the inverse of this, the ellipse is a circle.
  const QTransform ellipse = QTransform().rotate(tilt).scale(1, radii.height() / radii.width());
  const QTransform circle = QTransform().scale(1, radii.width() / radii.height()).rotate(-tilt);
  const QLineF chord = circle.map(QLineF(path.currentPosition(), end));
  const double half = chord.length() / 2;
  if (half < 1 / largestNumber) return;
  const double radius = std::max(radii.width(), half);
  const double rise = std::sqrt(radius * radius - half * half) * (isLarge == isClockwise ? -1 : 1);
  const QPointF centre = chord.center() + QPointF(-chord.dy(), chord.dx()) * (rise / (2 * half));

  const QLineF first(centre, chord.p1());
  const double turn = first.angleTo(QLineF(centre, chord.p2()));
  QPainterPath arc(chord.p1());
  arc.arcTo(QRectF(centre.x() - radius, centre.y() - radius, 2 * radius, 2 * radius), first.angle(),
            isClockwise ? turn - 360 : turn);
  path.connectPath(ellipse.map(arc));
  path.lineTo(end);
}

class PathReader {
 public:
  explicit PathReader(std::string_view text) : _rest(text) {}

  std::optional<QPainterPath> Read() {
    if (take('F') && flag()) _path.setFillRule(Qt::WindingFill);
    if (peek() != 'M' && peek() != 'm') return std::nullopt;
    char command = 0;
    while (peek() && !_failed) {
      if (QChar::isLetter(static_cast<uchar>(peek()))) {
        command = peek();
        take(command);
      } else if (command == 'Z' || command == 'z') {
        return std::nullopt;
      }
      run(command);
      if (command == 'M') command = 'L';  // Further points after a move are lines.
      if (command == 'm') command = 'l';
    }
    return _failed || !_rest.empty() ? std::nullopt : std::optional(_path);
  }

 private:
  void run(char command) {
    const QPointF here = _path.currentPosition();
    const bool isRelative = command >= 'a';
    _origin = isRelative ? here : QPointF();
    const QPointF cubicMirror = 2 * here - std::exchange(_cubicControl, {}).value_or(here);
    const QPointF quadMirror = 2 * here - std::exchange(_quadControl, {}).value_or(here);
    switch (isRelative ? command - 'a' + 'A' : command) {
      case 'M':
        return _path.moveTo(point());
      case 'L':
        return _path.lineTo(point());
      case 'H':
        return _path.lineTo(_origin.x() + number(), here.y());
      case 'V':
        return _path.lineTo(here.x(), _origin.y() + number());
      case 'C':
        return cubic(point());
      case 'S':
        return cubic(cubicMirror);
      case 'Q':
        return quad(point());
      case 'T':
        return quad(quadMirror);
      case 'A':
        return arc();
      case 'Z':
        return _path.closeSubpath();
      default:
        _failed = true;
    }
  }

  void cubic(QPointF firstControl) {
    _cubicControl = point();
    _path.cubicTo(firstControl, *_cubicControl, point());
  }

  void quad(QPointF control) {
    _quadControl = control;
    _path.quadTo(control, point());
  }

  void arc() {
    const QSizeF radii{std::abs(number()), std::abs(number())};
    const double tilt = number();
    const bool isLarge = flag();
    const bool isClockwise = flag();
    addArc(_path, radii, tilt, isLarge, isClockwise, point());
  }

  QPointF point() { return _origin + QPointF{number(), number()}; }

  double number() {
    take('+');
    double value = 0;
    const auto [end, error] = std::from_chars(_rest.data(), _rest.data() + _rest.size(), value);
    _rest.remove_prefix(end - _rest.data());
    if (error == std::errc() && std::abs(value) <= largestNumber) return value;
    _failed = true;
    return 0;
  }

  bool flag() {
    if (take('1')) return true;
    if (!take('0')) _failed = true;
    return false;
  }

  /// The next character that is no separator; 0 at the end.
  char peek() {
    _rest.remove_prefix(std::min(_rest.find_first_not_of(" ,\t\r\n"), _rest.size()));
    return _rest.empty() ? '\0' : _rest.front();
  }

  bool take(char wanted) {
    if (peek() != wanted) return false;
    _rest.remove_prefix(1);
    return true;
  }

  std::string_view _rest;
  QPainterPath _path;
  QPointF _origin;
  std::optional<QPointF> _cubicControl;
  std::optional<QPointF> _quadControl;
  bool _failed = false;
};

}  // namespace

std::optional<QPainterPath> ReadPathData(QStringView text) { return PathReader(text.toLatin1().toStdString()).Read(); }

}  // namespace Ivra::Framework
