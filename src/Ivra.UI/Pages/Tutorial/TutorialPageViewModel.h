#pragma once
#include <QColor>

#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"

namespace Ivra::UI {

enum class TutorialStep { Start, Cloud, CloudConnection, DemoContents, DemoContentsInstallation, Analytics, End };

/// A button of a step. One without a command is not shown.
struct TutorialAction {
  Q_GADGET
  QML_VALUE_TYPE(tutorialAction)
  Q_PROPERTY(QString text MEMBER Text CONSTANT)
  Q_PROPERTY(Ivra::Framework::UI::RelayCommand* command MEMBER Command CONSTANT)
  Q_PROPERTY(QColor color MEMBER Color CONSTANT)

 public:
  QString Text;
  Ivra::Framework::UI::RelayCommand* Command = nullptr;
  /// Without one it has the theme's.
  QColor Color = Qt::transparent;

  bool operator==(const TutorialAction&) const = default;
};

/// The first run. Only its last step records that it has been seen: until then, each start shows it again.
class TutorialPageViewModel : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Navigation makes it.")
  /// The address of the current step's view, which gets this view-model.
  IVRA_READONLY_PROPERTY(QString, StepView, stepView)
  IVRA_READONLY_PROPERTY(Ivra::UI::TutorialAction, LeftAction, leftAction)
  IVRA_READONLY_PROPERTY(Ivra::UI::TutorialAction, RightAction, rightAction)
  /// Of the installation of the samples. The progress is negative while its end is not known.
  IVRA_READONLY_PROPERTY(QString, Status, status)
  IVRA_READONLY_PROPERTY(double, Progress, progress, -1)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Tutorial/TutorialPage.qml";

  void OnNavigatedTo() override;
  bool IsWayBack() const override { return false; }
  void OnBackRequested() override {}

  TutorialStep CurrentStep() const { return _currentStep; }
  void GoToStep(TutorialStep step);
  /// To the first later section that the settings don't skip, or else to the start page.
  void GoToNextSection();
  /// The end of the analytics text is in sight: from now on the user may agree.
  Q_INVOKABLE void OnAgreementRead();

 private:
  void show(const QString& view, TutorialAction left = {}, TutorialAction right = {});
  RelayCommand* nextSectionCommand(const QString& actionName);
  RelayCommand* stepCommand(const QString& actionName, TutorialStep step);
  TutorialAction skipAction(const QString& actionName);
  TutorialAction agreeAction();
  Task<> connectCloudAsync();
  Task<> installDemoContentsAsync();

  TutorialStep _currentStep = TutorialStep::Start;
  bool _hasReadAgreement = false;
};

}  // namespace Ivra::UI
