#include "Ivra.BasePlugin/Common/LiveViewModel.h"

#include "Ivra.Core/Items/Item.h"

namespace Ivra::BasePlugin {

void LiveViewModel::OnInitialize() {
  SetBar(_ownBar.get());
  if (Instance().RenderOnly()) return showBoardsFrame();
  Listening += _ownBar->AvoidMenuOf(Instance());
  Start();
}

void LiveViewModel::OnCleanup() {
  ShowPanel({});
  if (!Instance().RenderOnly()) Stop();
}

void LiveViewModel::showBoardsFrame() {
  const auto project = Instance().Project();
  for (const auto& shown : project ? project->AllWorkspaceInstances() : WorkspaceItemInstances())
    if (const auto live = std::dynamic_pointer_cast<LiveViewModel>(shown->ExtensionView()))
      if (shown->Id() == Instance().Id()) _frames.Show(live->_frames.Newest());
  if (_frames.Newest().isNull()) SetStatusMessage(Instance().Item()->Name());
}

void LiveViewModel::ShowFrame(const QImage& frame) {
  _frames.Show(frame);
  SetIsStarting(false);
  if (std::exchange(_frameSize, frame.size()) != frame.size())
    Instance().SetAspectRatio(static_cast<double>(frame.width()) / frame.height());
}

void LiveViewModel::ShowPanel(std::vector<Row> rows) {
  _rows = std::move(rows);
  QVariantList shown;
  for (const Row& row : _rows)
    shown += QVariantMap{{"icon", row.Icon}, {"text", row.Text}, {"isSelected", row.IsSelected}};
  SetPanelRows(shown);
  _rows.empty() ? _closingPanel.Stop() : _closingPanel.Start(15s, [this] { ShowPanel({}); });
}

void LiveViewModel::ChooseRow(int index) {
  if (index < 0 || index >= std::ssize(_rows)) return;
  const auto chosen = _rows[index].OnChosen;
  ShowPanel({});
  if (chosen) chosen();
}

void LiveViewModel::OnTapped() {
  ShowPanel({});
  _ownBar->Show();
}

void LiveViewModel::AttachOverlay(QQuickItem* overlay) {
  Instance().SetVisualBehavior(overlay, VisualBehavior::Default);
}

}  // namespace Ivra::BasePlugin
