#pragma once
#include "Ivra.BasePlugin/Quizz/Pages/QuizzPageViewModelBase.h"

namespace Ivra::BasePlugin {

/// A page that only says or shows something.
class QuizzPageViewModel : public Ivra::BasePlugin::QuizzPageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The quiz makes it.")

 public:
  using QuizzPageViewModelBase::QuizzPageViewModelBase;
};

/// The view-model for that kind of page.
std::shared_ptr<QuizzPageViewModelBase> MakeQuizzPage(const AnyQuizzPage& page, QuizzRunner& runner);

}  // namespace Ivra::BasePlugin
