#pragma once
#include "Ivra.BasePlugin/Quizz/Pages/QuizzPageViewModelBase.h"

namespace Ivra::BasePlugin {

/// What was answered on one page.
struct QuizzSummaryLine {
  Q_GADGET
  Q_PROPERTY(QString question MEMBER Question CONSTANT)
  Q_PROPERTY(QString answer MEMBER Answer CONSTANT)

 public:
  QString Question;
  QString Answer;
};

/// Shows the answers so far. Both kinds of summary are this page.
class QuizzSummaryPageViewModel : public Ivra::BasePlugin::QuizzPageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The quiz makes it.")
  Q_PROPERTY(QVariantList answers READ Answers NOTIFY contentChanged)

 public:
  using QuizzPageViewModelBase::QuizzPageViewModelBase;
  QVariantList Answers() const;
};

/// Adds up the scores of the checked answers, and shows the band in which the sum lies. Nothing of it is stored: who
/// goes back and answers otherwise sees another band.
class QuizzScoresResultPageViewModel : public Ivra::BasePlugin::QuizzPageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The quiz makes it.")
  Q_PROPERTY(QString content READ Content NOTIFY contentChanged)
  /// The band's document; null without one.
  Q_PROPERTY(Ivra::BasePlugin::DocumentTileViewModel* document READ Document NOTIFY contentChanged)

 public:
  using QuizzPageViewModelBase::QuizzPageViewModelBase;

  qint64 GetResultScore() const;
  /// The lowest band that reaches the score; null where none does.
  const ScoreResult* Result() const;
  bool VisualReplacesLabel() const override { return true; }
  QString Label() const override { return Result() ? Result()->Title : QString(); }
  QString Content() const { return Result() ? Result()->Content : QString(); }
  DocumentTileViewModel* Document();

 private:
  /// The band's; where that has none, the page's own.
  QString SideVisual() const override;

  const ScoreResult* _documentOwner = nullptr;
  std::shared_ptr<DocumentTileViewModel> _document;
};

}  // namespace Ivra::BasePlugin
