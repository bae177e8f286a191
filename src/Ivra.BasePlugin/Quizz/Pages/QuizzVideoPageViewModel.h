#pragma once
#include "Ivra.BasePlugin/Quizz/Pages/QuizzPageViewModelBase.h"

namespace Ivra::BasePlugin {

/// A film that fills the page.
class QuizzVideoPageViewModel : public Ivra::BasePlugin::QuizzPageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The quiz makes it.")
  Q_PROPERTY(bool hasContent READ HasContent CONSTANT)

 public:
  using QuizzPageViewModelBase::QuizzPageViewModelBase;
  const QuizzVideoPage& Model() const { return std::get<QuizzVideoPage>(GenericModel()); }

  bool HasContent() const { return FilmFile() != nullptr; }
  bool HideProgressBar() const override { return true; }

 private:
  std::shared_ptr<Framework::IIvraFile> FilmFile() const override { return FileOf(Model().Content); }
  /// It would never end, and might keep people for ever.
  bool LoopsFilm() const override { return false; }
};

}  // namespace Ivra::BasePlugin
