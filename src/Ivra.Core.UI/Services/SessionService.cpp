#include "Ivra.Core.UI/Services/SessionService.h"

#include "Ivra.Core/Resources/ResourceService.h"

namespace Ivra::Core::UI {

SessionSettings::SessionSettings(std::shared_ptr<ISettings> settings)
    : _settings(std::move(settings)), _following(_settings->ParameterChanged.Subscribe([this](const QString& key) {
        if (key == Settings::Workspace::EnableTape.Key) _tape.reset();
        if (key == Settings::Workspace::Presenter::Position.Key) _position.reset();
        ParameterChanged.Raise(key);
      })) {}

void SessionSettings::Reset(const IProject* project) {
  const auto isOff = project ? project->UniverseMetadata().TryGetValue<bool>("board.disableTape") : std::nullopt;
  _tape = isOff ? std::optional(!*isOff) : std::nullopt;
  _position = project ? project->UniverseMetadata().TryGetValue<SideBarSide>("menu.position") : std::nullopt;
  ParameterChanged.Raise("*");
}

bool SessionSettings::EnableTape() const {
  return _tape ? *_tape : _settings->Get(Settings::Workspace::EnableTape).value_or(true);
}

std::optional<SideBarSide> SessionSettings::PresenterPosition() const {
  return _position ? _position : _settings->Get(Settings::Workspace::Presenter::Position);
}

SessionService::SessionService(std::shared_ptr<AppService> app, std::shared_ptr<ISettings> settings)
    : _app(std::move(app)), _settings(std::move(settings)) {
  _settings.Reset(Project().get());  // It may first be asked for in an open project.
  _subscriptions += _app->ProjectOpened.Subscribe([this] {
    _settings.Reset(Project().get());
    ProjectOpened.Raise();
  });
  _subscriptions += _app->ProjectClosed.Subscribe([this] { ProjectClosed.Raise(); });
}

bool SessionService::IsFileTypeHandled(const QString& extension) const {
  return !extension.isEmpty() && Resolve<ResourceService>()->GetFileExtensionInfo('.' + extension)->CanImportFromUri;
}

Task<> SessionService::ShareFavoritesAsync(QString targetId, std::stop_token token,
                                           std::shared_ptr<IExportUIContext> ui) {
  const ItemInstances favorites = _app->RequireProject()->Favorites().Snapshot();
  co_await _app->ShareAsync(targetId, favorites, {.FavoriteItemsSharing = true}, token, ui);
}

}  // namespace Ivra::Core::UI
