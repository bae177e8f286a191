#include "Ivra.BasePlugin/Quizz/Pages/QuizzPages.h"

#include "Ivra.BasePlugin/Quizz/Pages/QuizzClosingPages.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzDocumentPageViewModel.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzInfoPageViewModel.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzOrderPageViewModel.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzQuestionPageViewModel.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzSliderPages.h"
#include "Ivra.BasePlugin/Quizz/Pages/QuizzVideoPageViewModel.h"

namespace Ivra::BasePlugin {
namespace {

using Page = std::shared_ptr<QuizzPageViewModelBase>;

template <class ViewModel>
Page make(const AnyQuizzPage& page, QuizzRunner& runner) {
  return MakeShared<ViewModel>(page, runner);
}

/// In the order of `AnyQuizzPage`.
constexpr Page (*makers[])(const AnyQuizzPage&, QuizzRunner&) = {
    make<QuizzPageViewModel>,
    make<QuizzInfoPageViewModel>,
    make<QuizzQuestionPageViewModel>,
    make<QuizzDocumentPageViewModel>,
    make<QuizzImageSliderPageViewModel>,
    make<QuizzNumericSliderPageViewModel>,
    make<QuizzSummaryPageViewModel>,
    make<QuizzSummaryPageViewModel>,
    make<QuizzOrderPageViewModel>,
    make<QuizzLabelSliderPageViewModel>,
    make<QuizzVideoPageViewModel>,
    make<QuizzScoresResultPageViewModel>,
};
static_assert(std::size(makers) == std::variant_size_v<AnyQuizzPage>);

}  // namespace

std::shared_ptr<QuizzPageViewModelBase> MakeQuizzPage(const AnyQuizzPage& page, QuizzRunner& runner) {
  return makers[page.index()](page, runner);
}

}  // namespace Ivra::BasePlugin
