#pragma once
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/UI/Controls/Pictures/FrameStream.h"
#include "Ivra.Media/Controls/ControlBarViewModel.h"

namespace Ivra::BasePlugin {

/// What a camera and a projected screen share: the newest frame, a word on their state, a bar that mutes, and a panel
/// that their menu opens. A copy that is only drawn into a picture starts nothing, and shows what the board shows.
class LiveViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  Q_PROPERTY(Ivra::Framework::UI::FrameStream* frames READ Frames CONSTANT)
  IVRA_READONLY_PROPERTY(QString, StatusMessage, statusMessage)
  IVRA_READONLY_PROPERTY(bool, IsError, isError, false)
  /// The first frame is on its way.
  IVRA_READONLY_PROPERTY(bool, IsStarting, isStarting, false)
  IVRA_READONLY_PROPERTY(Ivra::Media::ControlBarViewModel*, Bar, bar)
  /// Each has `icon`, `text` and `isSelected`. None while the panel is closed.
  IVRA_READONLY_PROPERTY(QVariantList, PanelRows, panelRows)

 public:
  FrameStream* Frames() { return &_frames; }

  Q_INVOKABLE void AttachOverlay(QQuickItem* overlay);
  Q_INVOKABLE virtual void OnTapped();
  Q_INVOKABLE void ChooseRow(int index);

 protected:
  struct Row {
    QString Icon;
    QString Text;
    bool IsSelected = false;
    std::function<void()> OnChosen;
  };

  virtual void Start() = 0;
  virtual void Stop() = 0;

  /// The item takes the shape of its frames.
  void ShowFrame(const QImage& frame);
  /// It closes by a choice, by a tap beside it, or when it is left alone.
  void ShowPanel(std::vector<Row> rows);

 private:
  void OnInitialize() final;
  void OnCleanup() final;
  void showBoardsFrame();

  std::shared_ptr<Media::ControlBarViewModel> _ownBar = MakeShared<Media::ControlBarViewModel>(false);
  FrameStream _frames;
  std::vector<Row> _rows;
  QSize _frameSize;
  Timer _closingPanel;
};

}  // namespace Ivra::BasePlugin
