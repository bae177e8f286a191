#pragma once
#include "Ivra.Core/Images/Thumbnails.h"
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Universes/ISourceViewModel.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"

namespace Ivra::UI {

class UniverseListViewModel;

/// What a tile under "New" shows, of a universe or of a category.
class UniverseTileViewModel : public Ivra::Framework::UI::ViewModelBase, public Sdk::ISourceUniverseActionViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The list of universes makes it.")
  Q_PROPERTY(Ivra::Framework::UI::RelayCommand* mainCommand READ MainCommand CONSTANT)
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(bool, ShowTitle, showTitle, true)
  /// 0 for a universe.
  IVRA_READONLY_PROPERTY(int, UniverseCount, universeCount, 0)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, PreviewOrIcon, previewOrIcon)

 public:
  virtual RelayCommand* MainCommand() = 0;
  /// A view shows it: its picture is wanted.
  Q_INVOKABLE virtual void OnShown() {}
  Q_INVOKABLE virtual QVariantList MenuEntries() { return {}; }

  QString UniverseName() const override { return Name(); }
  void Open() override { MainCommand()->Execute(); }

 protected:
  UniverseTileViewModel(std::weak_ptr<UniverseListViewModel> list, const QString& name, bool showTitle);
  void showThumbnails(const Thumbnails& thumbnails);

  const std::weak_ptr<UniverseListViewModel> _list;
};

class UniverseInfoViewModel final : public UniverseTileViewModel {
  Q_OBJECT

 public:
  UniverseInfoViewModel(std::weak_ptr<UniverseListViewModel> list, std::shared_ptr<IUniverseInfo> model,
                        bool showTitle);

  const std::shared_ptr<IUniverseInfo>& Model() const { return _model; }
  /// What the universe says of itself, for viewers that place or filter it.
  Task<std::shared_ptr<Core::MetadataContainer>> EnsureDataLoadedAsync() { return _data.GetAsync(); }

  RelayCommand* MainCommand() override;
  RelayCommand* EditCommand();
  RelayCommand* DeleteCommand();
  void OnShown() override;
  QVariantList MenuEntries() override;

 private:
  Framework::UI::CommandOptions<> loggedWithUniverse(bool changesIt) const;
  Task<> loadThumbnailsAsync();
  Task<> deleteAsync();

  const std::shared_ptr<IUniverseInfo> _model;
  AsyncLazy<std::shared_ptr<Core::MetadataContainer>> _data{[this] { return _model->GetDataAsync(); }};
  bool _wasShown = false;
};

class UniverseGroupViewModel final : public UniverseTileViewModel {
  Q_OBJECT

 public:
  /// `path` names the category and those around it, the outermost first.
  UniverseGroupViewModel(std::weak_ptr<UniverseListViewModel> list, QStringList path, int universeCount,
                         const Thumbnails& thumbnails, bool showTitle);

  RelayCommand* MainCommand() override;

 private:
  const QStringList _path;
};

}  // namespace Ivra::UI
