#include "Ivra.UI/Pages/Start/Map/UniversesMap.h"

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.UI/Pages/Start/Map/AreaContainerPageViewModel.h"
#include "Ivra.UI/Pages/Start/Map/CategoryContainerPageViewModel.h"

namespace Ivra::UI {
namespace {

template <class Page>
Framework::UI::HostedView show(const char* view, const UniversesDisplayConfig& configuration,
                               const std::shared_ptr<SourceViewModel>& source) {
  const auto page = MakeShared<Page>(configuration, source);
  page->Initialize();
  return {QString("qrc:/Ivra/UI/Pages/Start/Map/") + view, page};
}

}  // namespace

Framework::UI::HostedView MakeUniversesMap(std::shared_ptr<SourceViewModel> source) {
  if (!source->Metadata()) return {};
  const auto configuration =
      source->Metadata()->TryGetValue<UniversesDisplayConfig>(UniversesDisplayConfig::MetadataKey);
  if (!configuration) return {};
  if (configuration->Areas.IsValid())
    return show<AreaContainerPageViewModel>("AreaContainerPage.qml", *configuration, source);
  if (configuration->IsCategory())
    return show<CategoryContainerPageViewModel>("CategoriesPage.qml", *configuration, source);
  return {};
}

}  // namespace Ivra::UI
