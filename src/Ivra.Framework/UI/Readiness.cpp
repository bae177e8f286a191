#include "Ivra.Framework/UI/Readiness.h"

#include "Ivra.Framework/UI/Controls/Board/ItemView.h"
#include "Ivra.Framework/UI/Controls/Pictures/ImageEx.h"
#include "Ivra.Framework/UI/NextSignal.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"

namespace Ivra::Framework::UI {

Task<> WaitUntilLoadedAsync(QPointer<QQuickItem> view, std::stop_token token) {
  const auto isLoading = [](const ImageEx* picture) {
    return picture->isVisible() && picture->OpeningState() == ImageEx::ImageOpeningState::Opening;
  };
  while (view) {
    NextSignal change;
    const std::vector<ImageEx*> pictures = FindChildrenImplementing<ImageEx>(view);
    const std::vector<ItemView*> views = FindChildrenImplementing<ItemView>(view);
    if (const auto loading = std::ranges::find_if(pictures, isLoading); loading != pictures.end())
      change.Watch(*loading, &ImageEx::openingStateChanged);
    else if (const auto late = std::ranges::find(views, false, &ItemView::IsInitialized); late != views.end())
      change.Watch(*late, &ItemView::isInitializedChanged);
    else
      break;
    co_await change.WaitAsync(token);
  }
}

Task<> SharpenAsync(QQuickItem* view, std::stop_token token) {
  std::vector<Task<>> work;
  for (IDrawnForSize* drawn : FindChildrenImplementing<IDrawnForSize>(view)) work.push_back(drawn->SharpenAsync());
  co_await WaitAsync(FailureOf(WhenAll(std::move(work))), token);  // What fails stays as sharp as it was.
}

}  // namespace Ivra::Framework::UI
