#pragma once
#include "Ivra.BasePlugin/Quizz/QuizzRunner.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::BasePlugin {

/// A quiz on the board.
class QuizzViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  Q_PROPERTY(QString label READ Label CONSTANT)
  Q_PROPERTY(double titleSize READ TitleSize CONSTANT)
  Q_PROPERTY(Ivra::Framework::PictureSource background READ Background CONSTANT)
  IVRA_READONLY_PROPERTY(QColor, BaseColor, baseColor)
  IVRA_READONLY_PROPERTY(QColor, LightColor, lightColor)
  IVRA_READONLY_PROPERTY(QColor, DarkColor, darkColor)
  IVRA_READONLY_PROPERTY(QColor, TextColor, textColor, Qt::white)

  /// The pages that the view holds: the current one, those that are on their way out, and the next one, which gets
  /// ready unseen.
  IVRA_LIST(pages)
  IVRA_READONLY_PROPERTY(Ivra::BasePlugin::QuizzPageViewModelBase*, CurrentPage, currentPage, nullptr)
  Q_PROPERTY(QString title READ Title NOTIFY currentPageChanged)
  /// In which direction the last turn went: 1 forwards, -1 backwards, 0 for pages that only fade.
  IVRA_READONLY_PROPERTY(int, Direction, direction, 0)

  /// How far the item's own buttons have left their corner to stay on the board, in the item's pixels.
  IVRA_READONLY_PROPERTY(double, MenuShift, menuShift, 0)

  IVRA_COMPUTED_PROPERTY(bool, NextCommandEnabled, nextCommandEnabled)
  /// Names the page where "next" would lead, if the quiz lacks that.
  IVRA_COMPUTED_PROPERTY(QString, NextText, nextText)
  IVRA_COMPUTED_PROPERTY(bool, PreviousCommandEnabled, previousCommandEnabled)
  IVRA_COMPUTED_PROPERTY(bool, ValidateCommandEnabled, validateCommandEnabled)
  IVRA_COMPUTED_PROPERTY(bool, ShowNextButton, showNextButton)
  IVRA_COMPUTED_PROPERTY(bool, ShowPreviousButton, showPreviousButton)
  IVRA_COMPUTED_PROPERTY(bool, ShowValidateButton, showValidateButton)
  /// False while a film that can't be skipped is playing.
  IVRA_COMPUTED_PROPERTY(bool, ShowCommandButtons, showCommandButtons)
  IVRA_COMPUTED_PROPERTY(bool, ShowProgressBar, showProgressBar)
  /// How many steps lead to the end; 0 where the quiz branches or has too many to show.
  Q_PROPERTY(int progressBarSteps READ ProgressBarSteps CONSTANT)
  /// The step of the current page, from 0; at the end it is that of the end mark, after all others. -1 for none.
  IVRA_COMPUTED_PROPERTY(int, CurrentStep, currentStep)

 public:
  QString Label() const { return _runner->Model().Label; }
  double TitleSize() const;
  Framework::PictureSource Background() const;
  QString Title() const { return _runner->CurrentPage()->Title(); }
  int ProgressBarSteps() const;

  Q_INVOKABLE void Next();
  Q_INVOKABLE void Previous();
  /// Ends the quiz: closes it on the board.
  Q_INVOKABLE void Validate();
  /// Follows the current page's link. An item grows out of that element of the view.
  Q_INVOKABLE void OpenLink(QQuickItem* from);
  /// From now on the board hides that element when it hides the item's own buttons. It does not fade it: a pale "next"
  /// would look as if it could not be pressed.
  Q_INVOKABLE void AttachButtons(QQuickItem* element) {
    Instance().SetVisualBehavior(
        element, Sdk::VisualBehaviors(VisualBehavior::Default).setFlag(VisualBehavior::FadeOnInactive, false));
  }
  /// A page has left the view.
  Q_INVOKABLE void Drop(QuizzPageViewModelBase* page);

 private:
  void OnInitialize() override;
  void OnCleanup() override;

  void setColors();
  void showCurrentPage();
  void prepareNextPage();
  void updateButtons();

  std::unique_ptr<QuizzRunner> _runner;
  ViewModelList<QuizzPageViewModelBase> _pages;
  QuizzRunner::Page _shown;
  QuizzRunner::Page _ahead;  // Null while none gets ready.
  Subscription _filmListening;
  Timer _preparing;
};

}  // namespace Ivra::BasePlugin
