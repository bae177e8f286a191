#include "Ivra.UI/Pages/Settings/SettingsUniverseSourceViewModel.h"

#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.UI/Pages/Common/InstallSamples.h"
#include "Ivra.UI/Pages/Common/RemoveSource.h"
#include "Ivra.UI/Pages/Common/UniverseOriginExtension.h"

namespace Ivra::UI {

SettingsUniverseSourceViewModel::SettingsUniverseSourceViewModel(std::shared_ptr<IUniverseSource> model,
                                                                 bool canRemoveSource)
    : _model(std::move(model)), _canRemoveSource(canRemoveSource) {
  _followingSettings = Resolve<ISettings>()->ParameterChanged.Subscribe([this](const QString& key) {
    if (Settings::Start::Sources::Default.IsAffectedBy(key))
      RaisePropertyChanged(&SettingsUniverseSourceViewModel::isStartingSourceChanged);
  });
}

QString SettingsUniverseSourceViewModel::Name() const { return _model->Category() + " - " + _model->Name(); }
QString SettingsUniverseSourceViewModel::Description() const { return _model->Description(); }
QString SettingsUniverseSourceViewModel::OriginIcon() const { return GetIcon(_model->Origin()); }
bool SettingsUniverseSourceViewModel::IsStartingSource() const { return _model->IsStartingSource(); }

bool SettingsUniverseSourceViewModel::CanBeStartingSource() const {
  return !IsStartingSource() && _model->Origin() != UniverseOrigin::Samples;
}

bool SettingsUniverseSourceViewModel::CanInstall() const {
  return _model->Origin() == UniverseOrigin::Samples && !Resolve<ISettings>()->Get(Settings::DisableDemosContent);
}

bool SettingsUniverseSourceViewModel::IsRemovable() const {
  const UniverseOrigin origin = _model->Origin();
  return _canRemoveSource &&
         (origin == UniverseOrigin::CustomUserLocalLocation || origin == UniverseOrigin::CloudProvider);
}

RelayCommand* SettingsUniverseSourceViewModel::StartingSourceCommand() {
  return GetCheckCommand("Settings.StartingSource",
                         [this] { Resolve<ISettings>()->Set(Settings::Start::Sources::Default, _model->UId()); },
                         {.CanExecute = [this] { return CanBeStartingSource(); },
                          .Details = [this] { return identification("StartingSourceUId"); }});
}

RelayCommand* SettingsUniverseSourceViewModel::InstallCommand() {
  return GetCheckCommand("Settings.Samples.Install", [] { return InstallSamplesAsync(); },
                         {.CanExecute = [this] { return CanInstall(); }});
}

RelayCommand* SettingsUniverseSourceViewModel::RemoveCommand() {
  return GetCheckCommand(
      "Settings.RemoveSource", [this] { return RemoveSourceAsync(_model); },
      {.CanExecute = [this] { return IsRemovable(); }, .Details = [this] { return identification("SourceUId"); }});
}

UIActionDetails SettingsUniverseSourceViewModel::identification(const QString& key) const {
  return {.Properties = {{key, _model->UId(), "Anonymized source"}}};
}

}  // namespace Ivra::UI
