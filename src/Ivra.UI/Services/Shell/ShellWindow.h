#pragma once
#include <QQmlEngine>
#include <QQuickWindow>
#include <QTimer>
#include <atomic>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Platform/OpenGLTurn.h"
#include "Ivra.UI/Services/Shell/SpokenTexts.h"

namespace Ivra::UI {

class ShellViewModel;
class TouchKeyboard;

/// The program's one window with its QML engine, and the keys that work on every page.
class ShellWindow final : public QQuickWindow {
 public:
  explicit ShellWindow(std::shared_ptr<ShellViewModel> viewModel);
  ~ShellWindow() override;

  /// Frees what was drawn and is no more, in some 10 ms. QML's garbage may hold a whole universe, and Qt Quick's caches
  /// grow with each board.
  void TidyUp();
  /// Whether a menu or flyout is open.
  bool HasOpenPopups() const;

  /// True when all changes so far are on the screen; false after a short while for a window that draws nothing. A
  /// window that is about to open draws its first frame before `show` returns: call this before.
  Task<bool> NextFrameAsync();

 protected:
  bool event(QEvent* event) override;
  void closeEvent(QCloseEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;
  void keyReleaseEvent(QKeyEvent* event) override;
  void mousePressEvent(QMouseEvent* event) override;

 private:
  void onScreenChanged();
  void fitScreenSoon();
  void fitScreen();
  void drawWithoutWaiting();
  void drawInTurn();
  void drawDueFrame();
  void drawDueFrameLater();

  const std::shared_ptr<ShellViewModel> _viewModel;
  QQmlEngine _engine;
  std::unique_ptr<QQuickItem> _view;
  std::unique_ptr<TouchKeyboard> _keyboard;
  SpokenTexts _spokenTexts{*this};
  Timer _fitting;
  // Set by the thread that draws.
  std::atomic_bool _isDrawing = false;
  std::atomic_bool _isAwaitingTurn = false;
  bool _isFrameDue = false;
  QTimer _untilDueFrame;
  bool _isLogToggleArmed = false;
  std::optional<Platform::OpenGLTurn> _turn;  // Of the thread that draws.
};

}  // namespace Ivra::UI
