#pragma once
#include <qpa/qplatforminputcontext.h>
#include <QQmlEngine>
#include <QQuickWindow>
#include <memory>

#include "Ivra.Framework/Core/Clock.h"

namespace Ivra::UI {

/// The keyboard on the screen, for a wall that has no other. It comes up when a text field asks for it and a finger or
/// a pen was used last, and goes when a key of a real keyboard is pressed. On Wayland the desktop may have one of its
/// own: that goes first, and this one comes where none appears.
///
/// Qt's virtual keyboard does the typing. It wants to be the program's one input method, loaded at the start, which
/// would put the dead keys of real keyboards out of work. So it is loaded at first use and stands beside that one: this
/// object takes what fields ask of the input method, and leaves the keys to the other.
class TouchKeyboard final : public QPlatformInputContext {
  Q_OBJECT

 public:
  /// Null where the user has chosen another keyboard on the screen.
  static std::unique_ptr<TouchKeyboard> For(QQuickWindow& window, QQmlEngine& engine);
  ~TouchKeyboard() override;

  bool isValid() const override { return true; }
  bool hasCapability(Capability capability) const override;
  void reset() override;
  void commit() override;
  void update(Qt::InputMethodQueries queries) override;
  void invokeAction(QInputMethod::Action action, int cursorPosition) override;
  /// In the window; empty while neither this one nor the desktop's is shown.
  QRectF keyboardRect() const override;
  void showInputPanel() override;
  void hideInputPanel() override;
  bool isInputPanelVisible() const override;

 private:
  TouchKeyboard(QQuickWindow& window, QQmlEngine& engine);

  bool eventFilter(QObject* watched, QEvent* event) override;
  void show();
  void hide();
  void load();
  void chooseLanguage();
  void endTyping();
  void place();

  QQuickWindow& _window;
  QQmlEngine& _engine;
  QPlatformInputContext* _typing = nullptr;  // From the first use on.
  std::unique_ptr<QObject> _setup;
  std::unique_ptr<QQuickItem> _panel;
  QRectF _place;
  Timer _showing;
  bool _isByHand = false;
  bool _isMissing = false;
};

}  // namespace Ivra::UI
