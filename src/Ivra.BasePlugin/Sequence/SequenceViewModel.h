#pragma once
#include "Ivra.BasePlugin/Sequence/SequenceExtension.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Slides/Hotspots/SlideViewModel.h"

namespace Ivra::BasePlugin {

/// Turns an object under a slider. It never sets its index: it changes the instance's page, and follows that.
class SequenceViewModel : public Ivra::Common::ItemViewModelBase, public Slides::ISlideshowViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  Q_PROPERTY(bool isRenderOnly READ IsRenderOnly CONSTANT)
  /// The names of the layers.
  IVRA_READONLY_PROPERTY(QStringList, Layers, layers)
  IVRA_READONLY_PROPERTY(int, LayerIndex, layerIndex, 0)
  /// The place of the picture in its layer.
  IVRA_READONLY_PROPERTY(int, Index, index, 0)
  IVRA_READONLY_PROPERTY(int, IndexMaximum, indexMaximum, 0)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Picture, picture)
  /// What lies on the picture; null where nothing does.
  IVRA_READONLY_PROPERTY(Ivra::Slides::SlideViewModel*, CurrentSlide, currentSlide, nullptr)
  // In pixels: what the item's shortcuts cover on either side.
  IVRA_READONLY_PROPERTY(double, LeftShortcutActionsLength, leftShortcutActionsLength, 0)
  IVRA_READONLY_PROPERTY(double, RightShortcutActionsLength, rightShortcutActionsLength, 0)

 public:
  bool IsRenderOnly() const { return Instance().RenderOnly(); }

  /// Shows another picture of the layer.
  Q_INVOKABLE void Turn(int index);
  /// Shows the same view in another layer, or its first picture where that has fewer.
  Q_INVOKABLE void ActivateLayer(int index);
  /// From now on the board fades and hides that element as it does the item's own buttons.
  Q_INVOKABLE void TreatAsOverlay(QQuickItem* element);
  /// Another picture is shown, of that width over height.
  Q_INVOKABLE void FollowShape(double aspectRatio);

  void PoiAction(const Slides::PoiBase& poi, ItemInstanceShowSource from) override;
  std::shared_ptr<Core::Resource> GetFileResource(const QString& name) const override;

 private:
  void OnInitialize() override;
  void OnCleanup() override;
  void goTo(SequencePage page);
  void followPage();
  void followMenu();
  /// Null where only the picture is to be seen.
  Slides::SlideViewModel* slideFor(const Slides::Slide& slide);

  std::shared_ptr<SequenceExtension> _sequence;
  std::shared_ptr<Slides::TextBoxValues> _texts;
  /// Of those slides that were shown and have more than a picture.
  std::map<const Slides::Slide*, std::shared_ptr<Slides::SlideViewModel>> _slides;
};

}  // namespace Ivra::BasePlugin
