#pragma once
#include <QObject>

#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Sdk/Items/IMediaView.h"

namespace Ivra::UI {

/// The films and songs on the board and behind it.
std::vector<std::shared_ptr<Sdk::IMediaView>> ShownMedia();

/// Tells when people have left: nobody has touched, moved or typed anything in the program for so long. A film that
/// plays on the board holds it up, one that loops for its first round, and so does an open dialog or a save, as
/// something may be running behind it.
class IdleTimer final : public QObject {
 public:
  /// 0 or less for never. Another value begins the count anew, and gives true.
  bool SetMinutes(double minutes);
  void Restart();

  /// The count begins anew with the next input.
  Event<> Idle;
  /// It was due, but for an open dialog. The count has begun anew.
  Event<> HeldUpByDialog;

 protected:
  /// Sees all input of the application.
  bool eventFilter(QObject* receiver, QEvent* event) override;

 private:
  void onTicked();

  Milliseconds _interval{0};
  Milliseconds _lastInput{0};
  Timer _timer;
};

}  // namespace Ivra::UI
