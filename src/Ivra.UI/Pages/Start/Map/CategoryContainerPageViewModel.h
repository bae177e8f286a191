#pragma once
#include "Ivra.UI/Pages/Start/Map/UniverseItemsPageBase.h"

namespace Ivra::UI {

/// The tile of all universes that have the same value.
class CategoryViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Its page makes it.")
  Q_PROPERTY(QString name READ Name CONSTANT)
  Q_PROPERTY(QString title READ Title CONSTANT)
  Q_PROPERTY(QColor borderColor READ BorderColor CONSTANT)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Preview, preview)
  IVRA_COMPUTED_PROPERTY(bool, HasPreview, hasPreview)
  IVRA_COMPUTED_PROPERTY(double, Width, width)
  IVRA_COMPUTED_PROPERTY(double, Height, height)
  IVRA_COMMAND(SelectCategoryCommand, selectCategoryCommand)

 public:
  CategoryViewModel(QString name, const CategoryConfig& configuration)
      : _name(std::move(name)), _configuration(configuration) {}

  /// Finds the picture among the source's side files, and reads its size. Never fails.
  Task<> InitializeAsync(std::shared_ptr<const Core::MetadataContainer> source);

  const QString& Name() const { return _name; }
  /// Empty where the configuration hides it.
  QString Title() const { return _configuration.HideTitle ? QString() : _name; }
  QColor BorderColor() const;

  Event<> Selected;

 private:
  const QString _name;
  const CategoryConfig _configuration;
  QSize _previewSize{150, 150};
};

/// The categories of a source's universes, and the universes of the one that is selected.
class CategoryContainerPageViewModel final : public Ivra::UI::UniverseItemsPageBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The start page makes it.")
  IVRA_LIST(categories)
  /// Of the panel in which the categories wrap. May be infinite.
  Q_PROPERTY(double maxWidth READ MaxWidth CONSTANT)

 public:
  CategoryContainerPageViewModel(UniversesDisplayConfig configuration, std::shared_ptr<SourceViewModel> source);

  /// In the user's alphabet. Names that differ in letter case are two.
  const ViewModelList<CategoryViewModel>& Categories() const { return _categories; }
  double MaxWidth() const;

 private:
  Task<> InitializeAsync(std::stop_token run) override;
  void OnUniverseRemoved() override;
  void OnBack() override;
  void onCategorySelected(const QString& name);

  ViewModelList<CategoryViewModel> _categories;
  Subscriptions _selections;
};

}  // namespace Ivra::UI
