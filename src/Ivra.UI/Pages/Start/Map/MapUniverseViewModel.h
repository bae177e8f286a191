#pragma once
#include "Ivra.UI/Pages/Start/Map/UniversesDisplayConfig.h"
#include "Ivra.UI/Pages/Start/Universes/UniverseInfoViewModel.h"

namespace Ivra::UI {

/// A small text in a corner of a tile.
struct CornerDecoration {
  Q_GADGET
  QML_ANONYMOUS
  Q_PROPERTY(QString text MEMBER Text CONSTANT)
  Q_PROPERTY(QColor color MEMBER Color CONSTANT)

 public:
  QString Text;
  QColor Color;
};

/// A universe's tile with what its source's configuration shows of its data.
class MapUniverseViewModel : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The map makes it.")
  Q_PROPERTY(Ivra::UI::UniverseTileViewModel* universe READ universeForQml CONSTANT)
  /// The universe's name, where its data has no title.
  Q_PROPERTY(QString title READ Title CONSTANT)
  Q_PROPERTY(QString headline READ Headline CONSTANT)
  Q_PROPERTY(Ivra::UI::CornerDecoration topLeftCorner READ TopLeftCorner CONSTANT)
  Q_PROPERTY(Ivra::UI::CornerDecoration topRightCorner READ TopRightCorner CONSTANT)

 public:
  MapUniverseViewModel(std::shared_ptr<UniverseInfoViewModel> universe, const Core::MetadataContainer& data,
                       const UniversesDisplayConfig& configuration);

  const QString& Title() const { return _title; }
  const QString& Headline() const { return _headline; }
  const CornerDecoration& TopLeftCorner() const { return _topLeftCorner; }
  const CornerDecoration& TopRightCorner() const { return _topRightCorner; }

 private:
  UniverseTileViewModel* universeForQml() const { return _universe.get(); }

  const std::shared_ptr<UniverseInfoViewModel> _universe;
  QString _title;
  QString _headline;
  CornerDecoration _topLeftCorner;
  CornerDecoration _topRightCorner;
};

}  // namespace Ivra::UI
