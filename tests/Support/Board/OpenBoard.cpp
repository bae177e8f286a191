#include "Support/Board/OpenBoard.h"

#include "Ivra.Framework/Core/Ioc.h"

namespace Ivra::Testing {

Task<> FakeBoardServices::CloseItemInstanceAsync(std::shared_ptr<IWorkspaceItemInstance> instance) {
  co_await BeforeClosing();
  if (const auto project = instance->Project()) Core::UI::Project::From(project)->RemoveFromWorkspace(instance);
}

OpenBoard::OpenBoard(QSize size) : Hands(size) { Ioc::Instance().RegisterInstance<UI::IBoardServices>(Services); }

OpenBoard::~OpenBoard() {
  Project.Close();
  Settle();
}

UI::Board& OpenBoard::Get() {
  if (!_board) ShowAnew();
  return *_board;
}

void OpenBoard::ShowAnew() {
  const QSize size = Hands.Window().size();
  const QVariantMap properties{{"width", size.width()},
                               {"height", size.height()},
                               {"itemsSource", QVariant::fromValue(UI::BoardSource::Of(Project.Get()))}};
  _board = static_cast<UI::Board*>(Hands.ShowQml(
      "import Ivra.UI; Board { Backdrop { objectName: 'backdrop'; z: -1; anchors.fill: parent } }", properties));
}

UI::BoardItem& OpenBoard::Show(const std::shared_ptr<Core::Item>& item, const UI::Placement& place, JsonObject data) {
  MetadataContainer stored(std::move(data));
  stored.SetValue(Sdk::BoardTransform::PositionKey, place.ToRecord(Get().Size()).Serialize());
  stored.SetValue(Sdk::BoardTransform::ZIndexKey, ++_shown);
  WaitFor(item->EnsurePreparedAsync());
  const auto instance = Project->CreateWorkspaceInstance(item, ItemInstanceShowSource{InitialStateSource::Session},
                                                         {.Data = stored.GetInternalStore()});
  Settle();
  return ItemOf(*instance);
}

UI::BoardItem& OpenBoard::ItemOf(const IWorkspaceItemInstance& instance) {
  if (UI::BoardItem* item = Get().ItemOf(instance)) return *item;
  throw ArgumentException("The board does not show the instance " + instance.Id());
}

}  // namespace Ivra::Testing
