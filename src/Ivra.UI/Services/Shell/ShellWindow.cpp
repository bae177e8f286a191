#include "Ivra.UI/Services/Shell/ShellWindow.h"

#include <QQmlComponent>

#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/UI/SceneGraph.h"
#include "Ivra.Platform/ApplicationPackage.h"
#include "Ivra.Platform/DesktopWindows.h"
#include "Ivra.UI/Controls/Board/Input/InputLayer.h"
#include "Ivra.UI/Services/Shell/ShellViewModel.h"
#include "Ivra.UI/Services/TouchKeyboard/TouchKeyboard.h"

namespace Ivra::UI {
namespace {

constexpr QSize smallestSize{800, 600};
constexpr auto longestWaitForFrame = 5s;
constexpr auto longestDelayOfFrame = 1s;
constexpr Milliseconds timeToRearrange = 500ms;

}  // namespace

ShellWindow::ShellWindow(std::shared_ptr<ShellViewModel> viewModel) : _viewModel(std::move(viewModel)) {
  Framework::UI::ConfigureSceneGraph();
  setTitle(Platform::ApplicationPackage::Current().DisplayName);
  connect(this, &QWindow::screenChanged, this, &ShellWindow::onScreenChanged);
  connect(this, &QWindow::windowStateChanged, this, &ShellWindow::fitScreenSoon);
  onScreenChanged();
  setColor(Qt::black);
  drawWithoutWaiting();
  drawInTurn();
  _engine.addImportPath("qrc:/");
  _engine.setIncubationController(incubationController());

  QQmlComponent component(&_engine, QUrl("qrc:/Ivra/UI/Services/Shell/Shell.qml"));
  const QVariantMap properties{{"parent", QVariant::fromValue(contentItem())},
                               {"viewModel", QVariant::fromValue(_viewModel.get())}};
  if (component.isReady()) _view.reset(qobject_cast<QQuickItem*>(component.createWithInitialProperties(properties)));
  if (!_view) throw InvalidOperationException("The window cannot be shown: " + component.errorString());
  _keyboard = TouchKeyboard::For(*this, _engine);
  InputLayer::Install(*this);  // Before any board, or what a finger has touched would stay lit, as under a mouse.
}

ShellWindow::~ShellWindow() {
  _keyboard.reset();
  _view.reset();
  // Lists delete their rows later, and one that still animates crashes once the engine is gone.
  QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
}

void ShellWindow::TidyUp() {
  _engine.collectGarbage();
  releaseResources();
}

bool ShellWindow::HasOpenPopups() const {
  return std::ranges::any_of(contentItem()->childItems(), [](const QQuickItem* layer) {
    return layer->inherits("QQuickOverlay") && std::ranges::any_of(layer->childItems(), &QQuickItem::isVisible);
  });
}

Task<bool> ShellWindow::NextFrameAsync() {
  const TaskSource<bool> shown;
  // The render thread may be about to swap an older frame: ours is the one after its next look at the scene.
  const auto onceAs = [](Qt::ConnectionType type) { return Qt::ConnectionType(type | Qt::SingleShotConnection); };
  const auto awaitSwap = [this, shown, onceAs] {
    connect(this, &QQuickWindow::frameSwapped, this, [shown] { shown.SetResult(true); }, onceAs(Qt::QueuedConnection));
  };
  connect(this, &QQuickWindow::afterSynchronizing, this, awaitSwap, onceAs(Qt::DirectConnection));
  QTimer::singleShot(longestWaitForFrame, this, [shown] { shown.SetResult(false); });
  update();
  return shown.GetTask();
}

/// A frame that is asked for while the last one is being drawn begins after it. Qt would begin it at once, and let the
/// home thread wait until the last one is on the screen.
void ShellWindow::drawWithoutWaiting() {
  connect(this, &QQuickWindow::beforeFrameBegin, this, [this] { _isDrawing = true; }, Qt::DirectConnection);
  connect(this, &QQuickWindow::afterFrameEnd, this, [this] { _isDrawing = false; }, Qt::DirectConnection);
  connect(this, &QQuickWindow::afterFrameEnd, this, &ShellWindow::drawDueFrame, Qt::QueuedConnection);
  _untilDueFrame.setSingleShot(true);
  _untilDueFrame.callOnTimeout(this, &ShellWindow::drawDueFrame);
}

/// Not from the frame's beginning, as home would wait for a film's frame too.
void ShellWindow::drawInTurn() {
  connect(this, &QQuickWindow::sceneGraphInitialized, this, Platform::OpenGLTurn::LookAtDriver, Qt::DirectConnection);
  const auto begin = [this] {
    if (!_isDrawing) return;  // Nobody tells the end of `grabWindow`.
    _isAwaitingTurn = true;
    _turn.emplace();
    _isAwaitingTurn = false;
  };
  connect(this, &QQuickWindow::beforeRendering, this, begin, Qt::DirectConnection);
  connect(this, &QQuickWindow::afterFrameEnd, this, [this] { _turn.reset(); }, Qt::DirectConnection);
}

void ShellWindow::drawDueFrame() {
  if (_isAwaitingTurn) return drawDueFrameLater();  // Home would wait for that, too, and take no touch.
  QEvent request(QEvent::UpdateRequest);
  if (std::exchange(_isFrameDue, false)) QQuickWindow::event(&request);
}

/// A driver that gives up a frame must not stop all others.
void ShellWindow::drawDueFrameLater() { _untilDueFrame.start(longestDelayOfFrame); }

bool ShellWindow::event(QEvent* event) {
  if (event->type() != QEvent::UpdateRequest) return QQuickWindow::event(event);
  const bool isDrawing = _isDrawing;
  const bool wasDue = std::exchange(_isFrameDue, isDrawing);
  if (!isDrawing) return QQuickWindow::event(event);  // This frame shows what was put off, too.
  if (!wasDue) drawDueFrameLater();
  return true;
}

void ShellWindow::onScreenChanged() {
  connect(screen(), &QScreen::availableGeometryChanged, this, &ShellWindow::onScreenChanged, Qt::UniqueConnection);
  Platform::TakeSizeAnew(*this);
  // With large type, a screen may be smaller than that. A title bar takes some of it too.
  setMinimumSize(smallestSize.boundedTo(screen()->availableSize() * 0.9));
  fitScreenSoon();
}

/// Once the desktop has put everything in its place.
void ShellWindow::fitScreenSoon() {
  if (isVisible()) _fitting.Start(timeToRearrange, [this] { fitScreen(); });
}

/// Its monitor may have gone, and left it to a smaller one. A window that somebody has spread over several stays so.
void ShellWindow::fitScreen() {
  const QRect free = screen()->availableGeometry(), now = frameGeometry();
  const auto shows = [now](const QScreen* screen) { return screen->geometry().intersects(now); };
  if (windowStates() != Qt::WindowNoState || std::ranges::count_if(QGuiApplication::screens(), shows) > 1) return;
  const QSize fitting = now.size().boundedTo(free.size());
  if (fitting == now.size()) return;
  resize(size() - (now.size() - fitting));
  setFramePosition({std::clamp(now.x(), free.left(), free.right() + 1 - fitting.width()),
                    std::clamp(now.y(), free.top(), free.bottom() + 1 - fitting.height())});
}

void ShellWindow::closeEvent(QCloseEvent* event) {
  event->ignore();  // Also if the page fails.
  event->setAccepted(_viewModel->OnCloseRequested());
  if (!event->isAccepted()) Platform::BringToFront(*this);  // The taskbar can close it unseen, and it asks something.
}

void ShellWindow::keyPressEvent(QKeyEvent* event) {
  event->ignore();
  QQuickWindow::keyPressEvent(event);
  const bool isBack = event->key() == Qt::Key_Back || event->keyCombination() == (Qt::AltModifier | Qt::Key_Left);
  if (isBack && !event->isAccepted()) _viewModel->OnBackRequested();
}

/// For developers: D twice while Control is held toggles the log viewer, Control+G collects QML's garbage.
void ShellWindow::keyReleaseEvent(QKeyEvent* event) {
  event->ignore();
  QQuickWindow::keyReleaseEvent(event);
  if (event->isAccepted() || event->isAutoRepeat()) return;

  const bool withControl = event->modifiers().testFlag(Qt::ControlModifier);
  const bool wasArmed = std::exchange(_isLogToggleArmed, false);
  if (withControl && event->key() == Qt::Key_G) _engine.collectGarbage();
  if (!withControl || event->key() != Qt::Key_D) return;
  if (wasArmed)
    _viewModel->SetDisplayLogs(!_viewModel->DisplayLogs());
  else
    _isLogToggleArmed = true;
}

void ShellWindow::mousePressEvent(QMouseEvent* event) {
  if (event->button() == Qt::BackButton) return _viewModel->OnBackRequested();
  QQuickWindow::mousePressEvent(event);
}

}  // namespace Ivra::UI
