#include "Ivra.UI/Services/TouchKeyboard/TouchKeyboard.h"

#include <private/qguiapplication_p.h>
#include <private/qinputmethod_p.h>
#include <qpa/qplatforminputcontextfactory_p.h>
#include <qpa/qplatformintegration.h>
#include <QQmlComponent>
#include <QQuickItem>
#include <cmath>
#include <numbers>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/UI/Controls/Board/BoardInteractiveElement.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Ivra.UI/Services/Dialogs/FocusFence.h"
#include "Ivra.UI/Services/TouchKeyboard/KeyboardPlace.h"

namespace Ivra::UI {
namespace {

constexpr Logger logger{"TouchKeyboard"};
constexpr auto userChoice = "QT_IM_MODULE";
constexpr Milliseconds patienceWithDesktop = 500ms;

/// The input method that the user has chosen, or the desktop's; on Wayland, that may have a keyboard on the screen too.
QPlatformInputContext* realKeys() { return QGuiApplicationPrivate::platformIntegration()->inputContext(); }

bool desktopShowsKeyboard() { return realKeys() && realKeys()->isInputPanelVisible(); }

/// While it lives, the virtual keyboard finds its own input context where it looks for the program's. All else is
/// passed on that other threads may ask for meanwhile.
class Introduction final : public QPlatformIntegration {
 public:
  explicit Introduction(QPlatformInputContext& context)
      : _context(context), _real(std::exchange(QGuiApplicationPrivate::platform_integration, this)) {}
  Introduction(const Introduction&) = delete;
  ~Introduction() override { QGuiApplicationPrivate::platform_integration = _real; }

  QPlatformInputContext* inputContext() const override { return &_context; }
  bool hasCapability(Capability capability) const override { return _real->hasCapability(capability); }
  QPlatformAccessibility* accessibility() const override { return _real->accessibility(); }
  QPlatformFontDatabase* fontDatabase() const override { return _real->fontDatabase(); }
  QPlatformNativeInterface* nativeInterface() const override { return _real->nativeInterface(); }
  QPlatformServices* services() const override { return _real->services(); }
  QVariant styleHint(StyleHint hint) const override { return _real->styleHint(hint); }
  QPlatformOpenGLContext* createPlatformOpenGLContext(QOpenGLContext* context) const override {
    return _real->createPlatformOpenGLContext(context);
  }
  QPlatformOffscreenSurface* createPlatformOffscreenSurface(QOffscreenSurface* surface) const override {
    return _real->createPlatformOffscreenSurface(surface);
  }
  QPlatformWindow* createPlatformWindow(QWindow* window) const override { return _real->createPlatformWindow(window); }
  QPlatformBackingStore* createPlatformBackingStore(QWindow* window) const override {
    return _real->createPlatformBackingStore(window);
  }
  QAbstractEventDispatcher* createEventDispatcher() const override { return _real->createEventDispatcher(); }

 private:
  QPlatformInputContext& _context;
  QPlatformIntegration* const _real;
};

/// One for the program, even if it opens another window. Null where Qt's virtual keyboard is not installed.
QPlatformInputContext* virtualKeyboard() {
  static QPlatformInputContext* const context = [] {
    const char* const name = "qtvirtualkeyboard";
    const QByteArray chosen = qgetenv(userChoice);
    qputenv(userChoice, name);  // It wants to be chosen. Programs that this one starts must not see that.
    QPlatformInputContext* const made = QPlatformInputContextFactory::create(name);
    chosen.isNull() ? qunsetenv(userChoice) : qputenv(userChoice, chosen);
    return made;
  }();
  return context;
}

std::unique_ptr<QObject> create(QQmlComponent& component, const QVariantMap& properties = {}) {
  std::unique_ptr<QObject> made(component.isReady() ? component.createWithInitialProperties(properties) : nullptr);
  if (!made) throw Exception(component.errorString());
  return made;
}

/// Fingers and a pen or mouse take turns at the keys, or Qt's keyboard would crash: a lifted finger takes the pen's key
/// with it, of which the pen is still to let go.
class TakingTurns final : public QObject {
 public:
  explicit TakingTurns(QQuickItem& keys) : QObject(&keys) {
    keys.installEventFilter(this);
    // Qt doesn't tell keys that go under a pen that they have lost it.
    connect(&keys, &QQuickItem::enabledChanged, this, [this, &keys] {
      _hasPen = _hasFingers = _isWaiting = false;
      QTouchEvent lost(QEvent::TouchCancel);
      QCoreApplication::sendEvent(&keys, &lost);
    });
  }

 private:
  bool eventFilter(QObject*, QEvent* event) override {
    switch (event->type()) {
      case QEvent::MouseButtonPress:
      case QEvent::MouseButtonDblClick:
        _hasPen = !_hasFingers;
        return _hasFingers;
      case QEvent::MouseButtonRelease:
        _hasPen = false;
        return false;
      case QEvent::TouchBegin:
      case QEvent::TouchUpdate:
      case QEvent::TouchEnd:
        if (!_hasFingers) _isWaiting = _hasPen;
        _hasFingers = !static_cast<QTouchEvent*>(event)->isEndEvent();
        return _isWaiting;
      case QEvent::TouchCancel:
        _hasFingers = false;
        return _isWaiting;
      default:
        return false;
    }
  }

  bool _hasPen = false, _hasFingers = false;
  bool _isWaiting = false;  // These fingers came while the pen was there.
};

/// Somebody sits down at a real keyboard. Modifiers also go with a pen, and a presenter's clicker has the paging keys.
bool isTyping(const QKeyEvent& event) {
  switch (event.key()) {
    case Qt::Key_Shift:
    case Qt::Key_Control:
    case Qt::Key_Alt:
    case Qt::Key_AltGr:
    case Qt::Key_Meta:
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
    case Qt::Key_F18:
    case Qt::Key_F20:
      return false;
    default:
      return true;
  }
}

}  // namespace

std::unique_ptr<TouchKeyboard> TouchKeyboard::For(QQuickWindow& window, QQmlEngine& engine) {
  const QByteArray chosen = qgetenv(userChoice);  // Most input methods are for real keys.
  const bool hasOther = chosen == "qtvirtualkeyboard" || chosen == "maliit";
  return hasOther ? nullptr : std::unique_ptr<TouchKeyboard>(new TouchKeyboard(window, engine));
}

TouchKeyboard::TouchKeyboard(QQuickWindow& window, QQmlEngine& engine) : _window(window), _engine(engine) {
  QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = this;
  window.installEventFilter(this);
}

TouchKeyboard::~TouchKeyboard() {
  QInputMethodPrivate::get(QGuiApplication::inputMethod())->testContext = nullptr;
  if (_typing) _typing->setFocusObject(nullptr);
}

bool TouchKeyboard::eventFilter(QObject*, QEvent* event) {
  switch (event->type()) {
    case QEvent::TouchBegin:
    case QEvent::TabletPress:
      _isByHand = true;
      return false;
    case QEvent::MouseButtonPress:
      _isByHand = static_cast<QMouseEvent*>(event)->deviceType() != QInputDevice::DeviceType::Mouse;
      if (!_isByHand && !isInputPanelVisible()) hide();  // Or it would come back with the next field.
      return false;
    case QEvent::KeyPress:  // The panel's own keys do not come from the desktop.
      if (!event->spontaneous() || !isTyping(*static_cast<QKeyEvent*>(event))) return false;
      _isByHand = false;
      hide();  // The desktop's may have sent this key.
      return false;
    default:
      return false;
  }
}

/// Fields ask before they have the focus.
void TouchKeyboard::showInputPanel() {
  if (realKeys()) realKeys()->showInputPanel();
  const bool mayDesktopHaveOne = QGuiApplication::platformName().startsWith("wayland");
  if (_isByHand) _showing.Start(mayDesktopHaveOne ? patienceWithDesktop : 0ms, [this] { show(); });
}

void TouchKeyboard::show() {
  if (desktopShowsKeyboard()) return hide();
  if (!_typing && !_isMissing) load();
  if (!_typing) return;
  chooseLanguage();
  _typing->showInputPanel();
}

void TouchKeyboard::hide() {
  _showing.Stop();
  if (_typing) _typing->hideInputPanel();
}

void TouchKeyboard::load() {
  _isMissing = true;
  QPlatformInputContext* const typing = virtualKeyboard();
  if (!typing) return logger.Warn("Qt's virtual keyboard is not installed.");
  QQmlComponent setup(&_engine, QUrl("qrc:/Ivra/UI/Services/TouchKeyboard/TouchKeyboardSetup.qml"));
  std::optional<Introduction> introduction(std::in_place, *typing);
  _setup = create(setup);
  introduction.reset();
  chooseLanguage();
  QQmlComponent component(&_engine, QUrl("qrc:/Ivra/UI/Services/TouchKeyboard/TouchKeyboardPanel.qml"));
  std::unique_ptr<QObject> panel = create(component, {{"parent", QVariant::fromValue(_window.contentItem())}});
  _panel.reset(static_cast<QQuickItem*>(panel.release()));
  if (auto* keys = _panel->findChild<QQuickItem*>("keyboardInputArea")) new TakingTurns(*keys);
  _typing = typing;
  _isMissing = false;

  connect(qGuiApp, &QGuiApplication::focusObjectChanged, this, [this](QObject* now) { _typing->setFocusObject(now); });
  _typing->setFocusObject(QGuiApplication::focusObject());
  connect(QGuiApplication::inputMethod(), &QInputMethod::visibleChanged, this, &TouchKeyboard::endTyping);
  connect(&_window, &QQuickWindow::afterAnimating, this, &TouchKeyboard::place);
}

/// That of the open universe.
void TouchKeyboard::chooseLanguage() {
  _setup->setProperty("locale", QLocale(Res::GetCurrentCulture().language()).name());
}

/// Whoever closes it has typed enough. With the focus, the field would call it again after each dialog.
void TouchKeyboard::endTyping() {
  auto* field = qobject_cast<QQuickItem*>(QGuiApplication::focusObject());
  const bool isClosed = _isByHand && !isInputPanelVisible();
  if (isClosed && field && field->inputMethodQuery(Qt::ImEnabled).toBool()) field->setFocus(false);
}

/// Before each frame, for the field may grow, and its item may be moved by somebody else.
void TouchKeyboard::place() {
  if (desktopShowsKeyboard()) hide();  // It came late.
  const QQuickItem* const field = _window.activeFocusItem();
  if (field && !field->inputMethodQuery(Qt::ImEnabled).toBool()) _typing->hideInputPanel();
  const bool isUsed = field && _typing->isInputPanelVisible();
  QRectF now;
  if (isUsed) {
    const QPointF line = field->mapToScene({1, 0}) - field->mapToScene({0, 0});
    const int quarters = (qRound(std::atan2(line.y(), line.x()) * 2 / std::numbers::pi) + 4) % 4;
    const double turn = 90 * quarters;  // Towards whoever types, at any side of a table.
    const bool mayStay = !_place.isEmpty() && _panel->rotation() == turn;
    _panel->setRotation(turn);
    std::vector<QRectF> fields;
    if (!FindParent<FocusFence>(field)) {  // Dialogs make room by themselves.
      if (const auto* item = FindParent<BoardItem>(field)) fields.push_back(item->mapRectToScene(item->boundingRect()));
      const QQuickItem* box = FindParent<Framework::UI::BoardInteractiveElement>(field);  // Says below what is wrong.
      if (!box) box = field;
      for (const double room : {box->property("roomBelow").toDouble(), 0.0})
        fields.push_back(box->mapRectToScene(box->boundingRect().adjusted(0, 0, 0, room)));
      fields.push_back(QGuiApplication::inputMethod()->cursorRectangle());
    }
    QTransform seen = QTransform().rotate(-turn);  // The window, as they see it.
    const QRectF room = seen.mapRect(QRectF({}, _window.size()));
    seen *= QTransform::fromTranslate(-room.x(), -room.y());
    for (QRectF& each : fields) each = seen.mapRect(each);
    const std::optional<QPointF> before = mayStay ? std::optional(seen.mapRect(_place).topLeft()) : std::nullopt;
    now = seen.inverted().mapRect(QRectF(PlaceKeyboard(fields, _panel->size(), room.size(), before), _panel->size()));
  }
  if (now == _place) return;
  _place = now;
  if (isUsed) _panel->setPosition(now.center() - _panel->boundingRect().center());  // It turns about its centre.
  _panel->setProperty("isUsed", isUsed);
  emitKeyboardRectChanged();
}

QRectF TouchKeyboard::keyboardRect() const { return desktopShowsKeyboard() ? realKeys()->keyboardRect() : _place; }

bool TouchKeyboard::isInputPanelVisible() const {
  return desktopShowsKeyboard() || (_typing && _typing->isInputPanelVisible());
}

/// Each web page asks for it as a field in it is left, also while somebody types elsewhere. So the panel stays until
/// nobody types: see `place`.
void TouchKeyboard::hideInputPanel() {
  if (realKeys()) realKeys()->hideInputPanel();
}

bool TouchKeyboard::hasCapability(Capability capability) const {
  return !_typing || _typing->hasCapability(capability);
}

void TouchKeyboard::reset() {
  if (realKeys()) realKeys()->reset();
  if (_typing) _typing->reset();
}

void TouchKeyboard::commit() {
  if (realKeys()) {
    realKeys()->commit();
    realKeys()->reset();  // Fcitx hands over what it is converting only then. Qt asks for that once the field has gone.
  }
  if (_typing) _typing->commit();
}

void TouchKeyboard::update(Qt::InputMethodQueries queries) {
  if (realKeys()) realKeys()->update(queries);
  if (_typing) _typing->update(queries);
}

void TouchKeyboard::invokeAction(QInputMethod::Action action, int cursorPosition) {
  if (realKeys()) realKeys()->invokeAction(action, cursorPosition);
  if (_typing) _typing->invokeAction(action, cursorPosition);
}

}  // namespace Ivra::UI
