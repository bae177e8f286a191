#pragma once
#include <QPointer>

#include "Ivra.Framework/UI/ViewModels/RelayCommand.h"

namespace Ivra::UI {

/// What lies under one side of a `SwipeButton`, and runs when the face is let go far enough from its place.
class RevealSwipeBehavior : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  /// A fraction of the face's size.
  IVRA_PROPERTY(double, RelativeActivationThreshold, relativeActivationThreshold, 0.55)
  IVRA_READONLY_PROPERTY(bool, OverThreshold, overThreshold, false)
  Q_PROPERTY(Ivra::Framework::UI::RelayCommand* command READ command WRITE setCommand)
  IVRA_PROPERTY(QVariant, CommandParameter, commandParameter)
  IVRA_PROPERTY(QString, Icon, icon)
  IVRA_PROPERTY(QString, Label, label)

 public:
  void Start();
  /// Gives how far the face is to be moved: never backwards, and no further once `progress` has reached 1.
  double Swipe(double distance, double progress);
  void Stop();

 private:
  RelayCommand* command() const { return _command; }
  void setCommand(RelayCommand* command) { _command = command; }

  QPointer<RelayCommand> _command;
  double _offset = 0;
};

}  // namespace Ivra::UI
