#pragma once
#include "Ivra.Framework/UI/Controls/Surfaces/Plate.h"

namespace Ivra::Framework::UI {

/// The root of every kind's view: what the board and the exports ask of a view stands here. The board makes it as large
/// as the item, and paints it as a plate of its `color`, which is transparent unless the view says otherwise.
class ItemView : public Ivra::Framework::UI::Plate {
  Q_OBJECT
  QML_ELEMENT
  /// How round the item's corners are; the board sets it. The plate follows. Nothing is clipped: whatever else reaches
  /// into a corner binds its own radius to this.
  Q_PROPERTY(float cornerRadius READ Radius WRITE SetRadius NOTIFY lookChanged)
  /// Whether all that an export has to show is there. Exports wait for it, and by themselves only for pictures in an
  /// `ImageEx`. Every view has to say: `isInitialized: true` where nothing is loaded.
  Q_PROPERTY(bool isInitialized MEMBER _isInitialized NOTIFY isInitializedChanged REQUIRED)
  /// Whether the board draws a rectangle's shadow below it. False for content that one can see through at its edges.
  Q_PROPERTY(bool castsShadow MEMBER _castsShadow NOTIFY castsShadowChanged)
  /// The part of the window that the board's bars leave free. Empty where there is no board.
  Q_PROPERTY(QRectF room READ Room NOTIFY roomChanged)
  /// How many times as large the board shows everything as the one on which the project was made.
  Q_PROPERTY(double boardScale MEMBER _boardScale NOTIFY roomChanged)

 public:
  using Plate::Plate;

  bool IsInitialized() const { return _isInitialized; }
  const QRectF& Room() const { return _room; }
  void SetRoom(const QRectF& room, double boardScale) {
    const auto before = std::pair(std::exchange(_room, room), std::exchange(_boardScale, boardScale));
    if (before != std::pair(room, boardScale)) Q_EMIT roomChanged();
  }

 Q_SIGNALS:
  void isInitializedChanged();
  void castsShadowChanged();
  void roomChanged();

 private:
  bool _isInitialized = false;
  bool _castsShadow = true;
  QRectF _room;
  double _boardScale = 1;
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::ItemView;
}
