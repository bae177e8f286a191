#pragma once
#include "Ivra.BasePlugin/Common/DocumentTileViewModel.h"
#include "Ivra.BasePlugin/Quizz/Model/Quizz.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzFilmViewModel.h"
#include "Ivra.Framework/Core/Json/Json.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::BasePlugin {

class QuizzRunner;

/// One visit to a page of a quiz, with what was answered there. A page that was left with "next" keeps its answers, and
/// shows them again when somebody comes back.
class QuizzPageViewModelBase : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The quiz makes it.")
  Q_PROPERTY(QString label READ Label NOTIFY contentChanged)
  Q_PROPERTY(bool showLabel READ ShowLabel NOTIFY contentChanged)
  Q_PROPERTY(Ivra::Framework::PictureSource visual READ Visual CONSTANT)
  /// A picture beside the page. A film there is `Film`.
  Q_PROPERTY(Ivra::Framework::PictureSource sideImage READ SideImage NOTIFY contentChanged)
  Q_PROPERTY(bool hasSideVisual READ HasSideVisual NOTIFY contentChanged)
  Q_PROPERTY(bool hasLink READ HasLink CONSTANT)
  Q_PROPERTY(Ivra::Framework::PictureSource linkVisual READ LinkVisual CONSTANT)
  /// Null for a page without a film, and while the page is out of sight.
  IVRA_READONLY_PROPERTY(Ivra::BasePlugin::QuizzFilmViewModel*, Film, film, nullptr)
  /// Only the current page takes answers, not one that is on its way in or out.
  IVRA_READONLY_PROPERTY(bool, IsCurrent, isCurrent, false)

 public:
  /// The page is one of the quiz that `runner` plays.
  QuizzPageViewModelBase(const AnyQuizzPage& page, QuizzRunner& runner);

  const AnyQuizzPage& GenericModel() const { return _page; }
  const QuizzPageBase& Common() const { return BaseOf(_page); }
  int Index() const { return Common().Index; }
  /// The name of its section; empty without one.
  QString Title() const;
  virtual QString Label() const { return Common().Label; }
  /// A question's picture stands in place of its text.
  virtual bool VisualReplacesLabel() const { return false; }
  bool ShowLabel() const { return !Label().isEmpty() && !(VisualReplacesLabel() && !Visual().IsEmpty()); }
  Framework::PictureSource Visual() const { return PictureOf(Common().Visual); }
  Framework::PictureSource SideImage() const;
  bool HasSideVisual() const { return sideFile() != nullptr; }
  bool HasLink() const { return !Common().Link.trimmed().isEmpty(); }
  Framework::PictureSource LinkVisual() const { return PictureOf(Common().LinkVisual); }

  virtual bool CanGoNext() const { return true; }
  /// Empty for the next page in the file.
  virtual QString NextPageId() const { return Common().NextPageId; }
  virtual bool HasCloseMarker() const { return Common().HasCloseMarker; }
  virtual bool HideProgressBar() const { return false; }

  /// Shows what the page begins with before anybody answers: perhaps what the project's data has already.
  virtual void Begin() {}
  /// Called when somebody first comes to the page with "next", before it is current. Its answers begin anew.
  virtual void Enter();
  void SetCurrent(bool isCurrent) { SetIsCurrent(isCurrent); }

  /// Only the page's number says that its answers are for this page, and the author may have moved another there. They
  /// are shown, but not written into the project. Ends once somebody answers the page.
  bool IsGuessed = false;

  /// Begins the page's film. With `isStill` it is only a picture.
  void StartFilm(bool isStill);
  /// The last frame stays until `DropFilm`.
  void StopFilm();
  void DropFilm();
  /// Raised when the film has played to its end, or when it can't be played. It may stop the film.
  Event<bool /*hasFailed*/> FilmOver;

  // The answers as they are stored. A record that does not fit changes nothing.
  virtual JsonArray GetStateData() const { return {}; }
  virtual void ResetState(const JsonArray& /*data*/) {}
  /// Writes the answer into the project's data.
  virtual void StoreAnswer() {}

  // For the answer sheet.
  virtual QStringList GetExportValues() const { return {}; }
  QStringList GetExportHeaders() const { return BasePlugin::GetExportHeaders(_page); }
  /// The answers as people read them; empty where the page asks nothing.
  virtual QString Summary() const { return {}; }

  Q_SIGNAL void contentChanged();

 protected:
  QuizzRunner& Runner() const { return _runner; }
  /// The picture of that name in the quiz's folder, or none.
  Framework::PictureSource PictureOf(const QString& name) const { return PictureSource(FileOf(name)); }
  /// Called when somebody has changed the answer.
  void OnAnswered(const QString& valueKey);
  /// What stands beside the page.
  virtual QString SideVisual() const { return Common().SideVisual; }
  /// Null where the page has none.
  virtual std::shared_ptr<Framework::IIvraFile> FilmFile() const;
  virtual bool LoopsFilm() const { return Common().LoopSideVisual; }
  std::shared_ptr<Framework::IIvraFile> FileOf(const QString& name) const;
  /// The tile of an item that lies in the quiz's folder under exactly that name, or null.
  std::shared_ptr<DocumentTileViewModel> TileOf(const QString& name) const;

 private:
  std::shared_ptr<Framework::IIvraFile> sideFile() const { return FileOf(SideVisual()); }

  const AnyQuizzPage& _page;
  QuizzRunner& _runner;
  std::shared_ptr<QuizzFilmViewModel> _ownFilm;
  Subscription _filmListening;
};

}  // namespace Ivra::BasePlugin
