/*
 * Shows one picture tile for each distinct value among a source's universes, and lists the
 * universes of the tile that is selected. InitializeAsync makes the categories, waits for all
 * their pictures, and then subscribes to them and fills the list. A category's command raises
 * Selected, which the page turns into a header, a back state and a filter. The header text also
 * serves as the record of which category is selected, so OnUniverseRemoved reads it back.
 */
#include "Ivra.UI/Pages/Start/Map/CategoryContainerPageViewModel.h"

#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Text/Culture.h"

namespace Ivra::UI {
namespace {

constexpr QSize smallest(150, 150), largest(600, 400);

}  // namespace

// A category.

Task<> CategoryViewModel::InitializeAsync(std::shared_ptr<const MetadataContainer> source) {
  // Keeps the view-model alive across the await, since its members are written afterwards.
  const auto self = SharedFrom(this);
  auto file = source->GetFileResource(Name() + "_preview");
  if (!file) file = source->GetFileResource(Name() + "_icon");
  const auto image = ImageInfo::Of(file ? file->File() : nullptr);
  // Without an image the preview size stays 150 by 150, which Width and Height still scale and
  // clamp.
  if (!image) co_return;
  if (!co_await image->EnsureSizeLoadedAsync()) {
    ClassLogger().Error("Can't find any " + Name() + "_preview or " + Name() + "_icon");
    co_return;
  }
  _previewSize = *image->Size();
  SetPreview(Core::GetImageSource(image));
  RaisePropertiesChanged(&CategoryViewModel::hasPreviewChanged, &CategoryViewModel::widthChanged,
                         &CategoryViewModel::heightChanged);
}

QColor CategoryViewModel::BorderColor() const {
  // A color that can't be parsed becomes white with alpha 0, which is fully transparent.
  return ColorHelper::Parse(_configuration.BorderColor).value_or(QColor(255, 255, 255, 0));
}

bool CategoryViewModel::HasPreview() const { return !Preview().IsEmpty(); }

// Width and height are clamped separately, so the picture's proportions may not survive: 1600 by
// 400 at scale 0.5 is 800 by 200, and becomes 600 by 200.
double CategoryViewModel::Width() const {
  return std::clamp<double>(_configuration.Scale * _previewSize.width(), smallest.width(), largest.width());
}

double CategoryViewModel::Height() const {
  return std::clamp<double>(_configuration.Scale * _previewSize.height(), smallest.height(), largest.height());
}

RelayCommand* CategoryViewModel::SelectCategoryCommand() {
  return GetCheckCommand("Map.Category.Select", [this] { Selected.Raise(); });
}

// The page.

CategoryContainerPageViewModel::CategoryContainerPageViewModel(UniversesDisplayConfig configuration,
                                                               std::shared_ptr<SourceViewModel> source)
    : UniverseItemsPageBase(configuration, configuration.Categories.Key, std::move(source)) {}

double CategoryContainerPageViewModel::MaxWidth() const {
  const std::optional<double> width = Configuration().Categories.MaxWidth;
  // A configured width is raised to at least 160, a little more than the narrowest tile; without
  // one there is no limit.
  return width ? std::max(*width, 160.0) : std::numeric_limits<double>::infinity();
}

Task<> CategoryContainerPageViewModel::InitializeAsync(std::stop_token run) {
  QStringList names;
  for (const Entry& entry : Entries()) names << entry.Value;
  names.removeDuplicates();
  std::ranges::sort(names, [](const QString& a, const QString& b) {
    const int order = Framework::CompareForUser(a, b);
    // Names that the user's collation holds equal fall back to plain string order, so their
    // sequence doesn't depend on the sort.
    return order == 0 ? a < b : order < 0;
  });

  std::vector<std::shared_ptr<CategoryViewModel>> categories;
  std::vector<Task<>> pictures;
  for (const QString& name : names) {
    categories.push_back(MakeShared<CategoryViewModel>(name, Configuration().Categories));
    pictures.push_back(categories.back()->InitializeAsync(SourceMetadata()));
  }
  co_await WhenAll(std::move(pictures));
  ThrowIfStopped(run);
  // Each handler captures its own copy of the name, and so doesn't need the category to stay
  // alive.
  for (const auto& category : categories)
    _selections += category->Selected.Subscribe([this, name = category->Name()] { onCategorySelected(name); });
  _categories.Reset(categories);
  // Until IsLoaded is set, the base class erases a removed universe's entry without calling this,
  // so `names` may be out of date by now.
  OnUniverseRemoved();  // Perhaps while the pictures were measured.
}

void CategoryContainerPageViewModel::onCategorySelected(const QString& name) {
  SetHeaderText(name);
  SetCanGoBack(true);
  ShowUniverses([name](const QString& value) { return value == name; });
}

void CategoryContainerPageViewModel::OnBack() {
  SetHeaderText({});
  SetCanGoBack(false);
}

void CategoryContainerPageViewModel::OnUniverseRemoved() {
  const auto isGone = [this](const QString& name) {
    return std::ranges::none_of(Entries(), [&](const Entry& entry) { return entry.Value == name; });
  };
  // Loops over a snapshot, because the body removes from the list itself.
  for (const auto& category : _categories.Snapshot())
    if (isGone(category->Name())) _categories.Remove(category.get());
  if (CanGoBack() && isGone(HeaderText())) OnBack();
}

}  // namespace Ivra::UI
