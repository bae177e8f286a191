#include "Ivra.Sdk/Board/BoardTransform.h"

#include <QLocale>
#include <QStringList>
#include <QTransform>
#include <algorithm>
#include <cmath>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::Sdk {
namespace {

QString digits(double number) { return QString::number(number, 'f', QLocale::FloatingPointShortest); }

std::optional<double> read(const QString& text) {
  bool isNumber = false;
  const double number = text.toDouble(&isNumber);
  return isNumber ? std::optional(number) : std::nullopt;
}

/// Not a number where the text holds none.
double readGrouped(QString text) { return read(text.remove(',')).value_or(NAN); }

}  // namespace

BoardTransform BoardTransform::Below(const BoardTransform& host, double ratio) const {
  // In widths of the ground.
  const double hostWidth = host.RelativeWidthToParent, hostHeight = hostWidth * host.Height / host.Width;
  const QPointF way = QTransform().rotate(host.Angle).map(QPointF((X - 0.5) * hostWidth, (Y - 0.5) * hostHeight));
  const double width = RelativeWidthToParent * host.Width;
  return {.X = host.X + way.x(),
          .Y = host.Y + way.y() * ratio,
          .Width = width,
          .Height = width * Height / Width,
          .Angle = std::fmod(Angle + host.Angle, 360),
          .RelativeWidthToParent = RelativeWidthToParent * hostWidth,
          .Home = host.Home};
}

bool BoardTransform::IsNear(const BoardTransform& other) const {
  const auto isNear = [](double a, double b) { return std::abs(a - b) < 0.001; };
  return isNear(X, other.X) && isNear(Y, other.Y) && isNear(Angle, other.Angle) &&
         isNear(RelativeWidthToParent, other.RelativeWidthToParent);
}

QString BoardTransform::Serialize() const {
  const QString home = Home.isEmpty() ? QString() : Format(":{0}x{1}", digits(Home.width()), digits(Home.height()));
  return Format("{0}x{1}:{2}x{3}:{4}:{5}", digits(X), digits(Y), digits(Width), digits(Height),
                digits(RelativeWidthToParent), digits(Angle)) +
         home;
}

std::optional<BoardTransform> BoardTransform::Deserialize(const QString& text) {
  const QStringList groups = text.split(':');
  if (groups.size() < 4) return std::nullopt;

  const QStringList center = groups[0].split('x');
  const QStringList size = groups[1].split('x');
  const QStringList home = groups.value(4).split('x');
  const BoardTransform record{.X = read(center[0]).value_or(0.5),
                              .Y = read(center.value(1)).value_or(0.5),
                              .Width = readGrouped(size[0]),
                              .Height = readGrouped(size.value(1)),
                              .Angle = readGrouped(groups[3]),
                              .RelativeWidthToParent = read(groups[2]).value_or(1),
                              .Home = {read(home[0]).value_or(0), read(home.value(1)).value_or(0)}};

  const auto numbers = {record.X, record.Y, record.Width, record.Height, record.Angle, record.RelativeWidthToParent};
  const bool finite = std::ranges::all_of(numbers, [](double number) { return std::isfinite(number); });
  if (center.size() < 2 || !finite || record.Width <= 0 || record.Height <= 0)
    throw Exception(Format("\"{0}\" is no position on the board.", text));
  return record;
}

std::optional<BoardTransform> BoardTransform::TryDeserialize(const QString& text) {
  try {
    return Deserialize(text);
  } catch (const Exception&) {
    return std::nullopt;
  }
}

}  // namespace Ivra::Sdk
