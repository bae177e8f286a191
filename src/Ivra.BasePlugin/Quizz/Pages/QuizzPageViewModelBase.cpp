#include "Ivra.BasePlugin/Quizz/Pages/QuizzPageViewModelBase.h"

#include "Ivra.BasePlugin/Quizz/QuizzRunner.h"
#include "Ivra.Common/Data/NamedContent.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::BasePlugin {
namespace {

bool isPicture(const Framework::IIvraFile& file) {
  static const QStringList types{"jpg", "jpeg", "png", "webp"};
  return types.contains(file.Name().section('.', -1), Qt::CaseInsensitive);
}

}  // namespace

QuizzPageViewModelBase::QuizzPageViewModelBase(const AnyQuizzPage& page, QuizzRunner& runner)
    : _page(page), _runner(runner) {}

QString QuizzPageViewModelBase::Title() const {
  const auto& sections = _runner.Model().Sections;
  const auto section = std::ranges::find(sections, Common().SectionId, &QuizzSection::Id);
  return section == sections.end() ? QString() : section->Name;
}

std::shared_ptr<IIvraFile> QuizzPageViewModelBase::FileOf(const QString& name) const {
  return name.isEmpty() ? nullptr : Ivra::Common::FindNamedFile(_runner.Item(), name);
}

std::shared_ptr<DocumentTileViewModel> QuizzPageViewModelBase::TileOf(const QString& name) const {
  const auto item = Ivra::Common::FindNamedItem(_runner.Item(), name, Qt::CaseSensitive);
  if (!item) return nullptr;
  const auto tile = MakeShared<DocumentTileViewModel>(item);
  tile->Load();
  return tile;
}

Framework::PictureSource QuizzPageViewModelBase::SideImage() const {
  const auto file = sideFile();
  return file && isPicture(*file) ? PictureSource(file) : PictureSource();
}

std::shared_ptr<IIvraFile> QuizzPageViewModelBase::FilmFile() const {
  const auto file = sideFile();
  return file && !isPicture(*file) ? file : nullptr;
}

void QuizzPageViewModelBase::Enter() {
  Begin();
  Q_EMIT contentChanged();
}

void QuizzPageViewModelBase::StartFilm(bool isStill) {
  DropFilm();
  const auto file = FilmFile();
  if (!file) return;
  _ownFilm = MakeShared<QuizzFilmViewModel>(file, LoopsFilm());
  _filmListening = _ownFilm->Over.Subscribe([this](bool hasFailed) { FilmOver.Raise(hasFailed); });
  isStill ? _ownFilm->ShowStill() : _ownFilm->Play();
  SetFilm(_ownFilm.get());
}

void QuizzPageViewModelBase::StopFilm() {
  _filmListening.Reset();
  if (_ownFilm) _ownFilm->Cleanup();
}

void QuizzPageViewModelBase::DropFilm() {
  StopFilm();
  SetFilm(nullptr);
  ReleaseLater(std::exchange(_ownFilm, {}));  // It may just be telling that it is over.
}

void QuizzPageViewModelBase::OnAnswered(const QString& valueKey) { _runner.OnAnswered(valueKey); }

}  // namespace Ivra::BasePlugin
