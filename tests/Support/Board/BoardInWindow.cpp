/*
 * Creates the board in QML when it is first needed, and shows items by writing their place into
 * the stored data before the project makes the instance.
 */
#include "Support/Board/BoardInWindow.h"

#include "Ivra.Core/Items/Item.h"

namespace Ivra::Testing {

UI::Board& BoardInWindow::Get() {
  if (!_board) ShowAnew();
  return *_board;
}

void BoardInWindow::ShowAnew() {
  const QSize size = Hands.Window().size();
  const QVariantMap properties{{"width", size.width()},
                               {"height", size.height()},
                               {"itemsSource", QVariant::fromValue(UI::BoardSource::Of(project()))}};
  // The cast holds because the root of this QML is a Board.
  _board = static_cast<UI::Board*>(Hands.ShowQml(
      "import Ivra.UI; Board { Backdrop { objectName: 'backdrop'; z: -1; anchors.fill: parent } }", properties));
}

UI::BoardItem& BoardInWindow::Show(const std::shared_ptr<Core::Item>& item, const UI::Placement& place,
                                   JsonObject data) {
  MetadataContainer stored(std::move(data));
  // The record depends on the board's size, so Get has to create the board by now.
  stored.SetValue(Sdk::BoardTransform::PositionKey, place.ToRecord(Get().Size()).Serialize());
  // Counts up with each item shown, which puts the latest on top.
  stored.SetValue(Sdk::BoardTransform::ZIndexKey, ++_shown);
  WaitFor(item->EnsurePreparedAsync());
  const auto instance = project()->CreateWorkspaceInstance(item, ItemInstanceShowSource{InitialStateSource::Session},
                                                           {.Data = stored.GetInternalStore()});
  // The board needs the event loop to take in the new instance; ItemOf would throw before that.
  Settle();
  return ItemOf(*instance);
}

UI::BoardItem& BoardInWindow::ItemOf(const IWorkspaceItemInstance& instance) {
  if (UI::BoardItem* item = Get().ItemOf(instance)) return *item;
  throw ArgumentException("The board does not show the instance " + instance.Id());
}

}  // namespace Ivra::Testing
