#pragma once
#include <QtQml/qqmlregistration.h>
#include <QQmlComponent>
#include <QQuickItem>

#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.UI/Controls/Board/CenteredCanvas.h"
#include "Ivra.UI/Controls/Board/Instance/IBoardServices.h"
#include "Ivra.UI/Controls/Board/Interaction/FrameTicker.h"

namespace Ivra::UI {

class ContentHost;

/// What a board shows, as a value that a view-model hands to it.
struct BoardSource {
  Q_GADGET
  QML_ANONYMOUS

 public:
  using Collection = ObservableCollection<std::shared_ptr<IWorkspaceItemInstance>>;

  static BoardSource Of(const std::shared_ptr<IProject>& project) { return {{project, &project->Workspace()}}; }

  std::shared_ptr<const Collection> Instances;

  bool operator==(const BoardSource&) const = default;
};

/// The workspace: one `BoardItem` for each instance of its source, from the moment that it has a size.
/// It has no look, and takes no press between its items.
class Board : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Ivra::UI::BoardSource itemsSource READ ItemsSource WRITE SetItemsSource NOTIFY itemsSourceChanged)
  // What bars cover of it. New items and the buttons of all keep clear of that.
  Q_PROPERTY(double leftPadding MEMBER _leftPadding NOTIFY workspacePaddingChanged)
  Q_PROPERTY(double topPadding MEMBER _topPadding NOTIFY workspacePaddingChanged)
  Q_PROPERTY(double rightPadding MEMBER _rightPadding NOTIFY workspacePaddingChanged)
  Q_PROPERTY(double bottomPadding MEMBER _bottomPadding NOTIFY workspacePaddingChanged)
  /// Each item shows its interaction state.
  Q_PROPERTY(bool debug MEMBER _debug NOTIFY debugChanged)

 public:
  explicit Board(QQuickItem* parent = nullptr);
  ~Board() override;

  BoardSource ItemsSource() const { return _source; }
  void SetItemsSource(const BoardSource& source);

  CenteredCanvas& Canvas() { return _canvas; }
  /// The lowest first, each followed by all that lies on it.
  std::vector<BoardItem*> AllItems() const;
  /// Attached or not; null where the instance is not shown.
  BoardItem* ItemOf(const IWorkspaceItemInstance& instance) const;

  /// Whether a tap there, in the window's coordinates, meets neither an item nor a control, such as those of the bars.
  Q_INVOKABLE bool IsEmptyAt(QPointF scenePoint) const;

  /// The last size that was not empty.
  QSizeF Size() const { return _size; }
  /// Every board shows a project's items as they lay on the one on which it was made, so many times as large.
  double Scale() const;
  /// The size of that first board. Empty while there is no item.
  QSizeF Home() const { return _home; }
  /// What that picture takes of the board's width: less than all where the board is wider than the first.
  double PictureWidth() const { return (_home.isEmpty() ? _size : _home).width() * Scale(); }
  /// What no bar covers, less a margin all round.
  QRectF GetBounds(double margin = 0) const;
  const BoardSettings& Settings() const { return _settings; }

  // For its items.

  FrameTicker& Frames() { return _frames; }
  /// An instance's view lives until that is closed, whichever board item shows it meanwhile.
  ContentHost& ContentOf(const std::shared_ptr<IWorkspaceItemInstance>& instance);
  /// The QML file of that address, loaded once for all items.
  QQmlComponent& Component(const QString& address);
  /// Lets every item find out, soon and once, whether it could be pinned or taped where it lies, and whether
  /// its buttons can be seen.
  void UpdatePinButtonsVisibility();

 Q_SIGNALS:
  void itemsSourceChanged();
  void workspacePaddingChanged();
  void debugChanged();

 protected:
  void componentComplete() override;
  void geometryChange(const QRectF& now, const QRectF& before) override;
  void itemChange(ItemChange change, const ItemChangeData& data) override;

 private:
  using Instance = std::shared_ptr<IWorkspaceItemInstance>;

  void joinWindow(QQuickWindow* window);
  void useSource();
  void letSourceGo();
  void findHome(const WorkspaceItemInstances& first);
  Task<> addAllAsync(WorkspaceItemInstances instances, std::stop_token source);
  Task<> addAsync(Instance instance, std::stop_token source);
  BoardItem* freeItemOf(const Instance& instance) const;
  void onSettingsChanged();
  void tidyUp();

  std::shared_ptr<IBoardServices> _services;
  BoardSettings _settings;
  BoardSource _source;
  QSizeF _size;
  QSizeF _home;
  double _leftPadding = 0;
  double _topPadding = 0;
  double _rightPadding = 0;
  double _bottomPadding = 0;
  bool _debug = false;
  bool _isSeen = false;  // By the latest frame.
  bool _pinButtonsAreDue = false;
  int _readyItems = 0;  // So many came without a placeholder.
  FrameTicker _frames;
  CenteredCanvas _canvas{this};
  Pile& _pile = _canvas.CreatePile();
  std::map<QString, QQmlComponent> _components;
  QHash<const IWorkspaceItemInstance*, ContentHost*> _contents;
  QMetaObject::Connection _beat, _focus;
  Timer _rest, _upkeep;
  LatestRun _showing;
  Subscription _followingSource;
  Subscriptions _following;
};

}  // namespace Ivra::UI
