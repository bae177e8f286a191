#pragma once
#include <QSizeF>
#include <QString>
#include <optional>

namespace Ivra::Sdk {

/// Where an instance stands, as its data keeps it. Its parent is the board, or the item that it is attached to.
struct BoardTransform {
  static inline const QString PositionKey = "board.position";
  static inline const QString ZIndexKey = "board.zindex";

  double X = 0.5;  // The centre, in fractions of the parent's size.
  double Y = 0.5;
  double Width = 0;  // In pixels of the home.
  double Height = 0;
  double Angle = 0;  // In degrees, clockwise.
  double RelativeWidthToParent = 1;
  QSizeF Home{0, 0};  // The board on which the project was made. Older records don't name it.

  bool operator==(const BoardTransform&) const = default;

  /// The same place for something that lies on `host`, told by what that lies on. `ratio` is the width of that ground
  /// over its height.
  BoardTransform Below(const BoardTransform& host, double ratio) const;
  /// Whether nobody has moved, turned or resized it since: other screens round otherwise.
  bool IsNear(const BoardTransform& other) const;

  /// "0.5x0.5:480x270:0.25:15": centre, size, relative width, angle. The home may follow: ":1920x1080".
  QString Serialize() const;
  /// Reads what `Serialize` wrote. Gives nothing for a text of fewer than four groups. Throws where the text holds no
  /// size or angle, or a place at which nothing can be shown.
  static std::optional<BoardTransform> Deserialize(const QString& text);
  /// The same, but gives nothing for a damaged text too.
  static std::optional<BoardTransform> TryDeserialize(const QString& text);
};

}  // namespace Ivra::Sdk
