#include "Cards.h"

#include "Ivra.Framework/UI/VisualTreeExtensions.h"

namespace Ivra::UI {
namespace {

class Card final : public Sdk::IItemExtension {
 public:
  explicit Card(Task<> slowPreparation) : _slowPreparation(std::move(slowPreparation)) {}

  Task<> PrepareAsync(ItemProgressInfo) override {
    const auto item = shared_from_this();
    if (item->Metadata().GetValue("slow", false)) co_await _slowPreparation;
    item->InitialAspectRatio = 2;
    item->DesiredSize = {400, 200};
    item->CanHostPinnedItems = item->Metadata().GetValue("cork", false);
    item->CanHostTapedItems = item->CanHostPinnedItems || item->Metadata().GetValue("sheet", false);
  }

 private:
  Task<> _slowPreparation;
};

struct CardViewModel final : QObject, Sdk::IItemInstanceExtensionView {
  void Initialize(const std::shared_ptr<IWorkspaceItemInstance>&) override {}
};

}  // namespace

std::shared_ptr<Core::Item> Cards::card(const QString& metadata, const QString& content) {
  QString& view = _views[content];
  if (view.isEmpty()) {
    const QString folder = QString("views/%1/").arg(_views.size());
    _board.Project.Files.Write(folder + "PlainCard.qml", R"(import QtQuick; import Ivra.Framework.UI
        ItemView { required property QtObject viewModel; property int clicks
                   objectName: "card"; color: "white"; isInitialized: true })");
    const QString card = "import QtQuick; import Ivra.Framework.UI; PlainCard { id: card\n" + content + "\n}";
    view = "file:" + _board.Project.Files.Write(folder + "Card.qml", card.toUtf8()).ToString();
  }
  const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
  kind->Id = "Card";
  kind->CreateExtension = [preparation = _preparation.GetTask()] { return std::make_unique<Card>(preparation); };
  kind->View = Sdk::ViewInfo::Of<CardViewModel>(view);
  MetadataContainer values;
  values.SetJsonObject(metadata);
  return Testing::OpenProject::MakeItem(kind, values.GetInternalStore());
}

void Cards::drag(QPointF from, QPointF to) {
  _hands.Drag(from, to);
  _board.Clock.Advance(100ms);
}

QQuickItem* Cards::partOf(BoardItem& item, const QString& name) {
  Testing::Settle();
  const auto isFading = [](const QQuickItem* part) {
    return part->property("presence").isValid() && part->property("presence").toDouble() != part->opacity();
  };
  Testing::WaitUntil([&] { return std::ranges::none_of(FindChildrenImplementing<QQuickItem>(&item), isFading); });
  for (QQuickItem* part : FindChildrenImplementing<QQuickItem>(&item))
    if (part->objectName() == name && part->isVisible() && FindParent<BoardItem>(part) == &item) return part;
  return nullptr;
}

void Cards::tap(BoardItem& item, const QString& part) {
  const QQuickItem* button = partOf(item, part);
  ASSERT_TRUE(button) << part.toStdString();
  _hands.Tap(button->mapToScene(button->boundingRect().center()));
  _board.Clock.Advance(100ms);
}

Placement Cards::recordOf(BoardItem& item) {
  const auto record = Sdk::BoardTransform::Deserialize(item.Instance().Data().GetValue("board.position", "")).value();
  const QSizeF parent = item.Host() ? item.Host()->size() : item.HostBoard().size();
  const double scale =
      item.Host() ? record.RelativeWidthToParent * parent.width() / record.Width : item.HostBoard().Scale();
  return {PointIn(parent, {record.X, record.Y}), QSizeF(record.Width, record.Height) * scale, record.Angle};
}

}  // namespace Ivra::UI
