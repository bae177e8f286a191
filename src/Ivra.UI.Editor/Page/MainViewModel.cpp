#include "Ivra.UI.Editor/Page/MainViewModel.h"

#include <QGuiApplication>
#include <QWindow>

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/INoticeService.h"
#include "Ivra.Framework/Services/ITaskService.h"
#include "Ivra.Framework/Services/IUIService.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI.Editor.Model/EditorService.h"

namespace Ivra::UI::Editor {
namespace {

std::shared_ptr<UniverseEditor> CurrentUniverse() {
  const auto universe = Resolve<IEditorService>()->CurrentUniverse();
  if (!universe) throw InvalidOperationException(Res::Get("Editor.Closed"));
  return universe;
}

}  // namespace

MainViewModel::MainViewModel() : _universe(CurrentUniverse()), _commands(MakeShared<ItemCommands>(_universe)) {
  SetIsLight(Resolve<IUIService>()->SystemTheme() != Framework::ApplicationTheme::Dark);
  SetName(_universe->Info()->FriendlyName());
  _changing = _universe->Changing.Subscribe([this] { Q_EMIT _commands->commitRequested(); });
  _selecting = _universe->SelectedItems()->PropertyChanged.Subscribe([this](std::string_view name) {
    if (name == "Single") Q_EMIT _commands->commitRequested();
  });
}

void MainViewModel::OnNavigatedTo() { Safe::Forget(loadAsync()); }

Task<> MainViewModel::loadAsync() {
  const auto self = SharedFrom(this);
  const auto load = [universe = _universe] { return universe->EnsureRootLoadedAsync(); };
  if (!co_await Resolve<ITaskService>()->CheckAsync(load) || !_universe->RootItem()) {
    SetHasFailed(true);
    co_return;
  }
  _tree = MakeShared<ItemsTreeViewModel>(_universe, _commands);
  _selection = MakeShared<ItemSelectionViewModel>(_universe);
  _designer = MakeShared<UniverseDesignerViewModel>(_universe);
  _designer->Start();
  _properties = MakeShared<ItemPropertiesViewModel>(_universe);
  _metadataText = MakeShared<ItemMetadataTextViewModel>(_universe);
  _renaming =
      _universe->RootItem()->PropertyChanged.Subscribe([this](auto) { SetName(_universe->Info()->FriendlyName()); });
  SetIsLoaded(true);
  tellMistakes();
  // Not at each change: another order gives new numbers to the files that a notice has named.
  _refreshing = _universe->Refreshed.Subscribe([this] { tellMistakes(); });
}

void MainViewModel::tellMistakes() {
  const QString& mistakes = _universe->Mistakes();
  if (std::exchange(_toldMistakes, mistakes) != mistakes)
    _mistakes = mistakes.isEmpty() ? Subscription() : ShowNotice(mistakes);
}

void MainViewModel::OnNavigatedFrom() {
  Q_EMIT _commands->commitRequested();
  if (_metadataText) _metadataText->TryRefusedAgain();
}

bool MainViewModel::OnCloseRequested() {
  if (!_isClosed && !std::exchange(_isClosing, true)) Safe::Forget(closeAsync());
  return _isClosed;
}

void MainViewModel::OnPageWanted() {
  if (!std::exchange(_isClosing, true)) Safe::Forget(leaveAsync());
}

Task<bool> MainViewModel::finishAsync() {
  const auto self = SharedFrom(this);
  Q_EMIT _commands->commitRequested();
  {
    const auto hold = co_await _universe->History()->EnterAsync();
  }
  for (int turn = 0; turn < 3; ++turn) co_await Yield();  // A failure tells the user why first.
  co_return !Resolve<IUIService>()->HasOpenPopups();
}

Task<> MainViewModel::leaveAsync() {
  const auto self = SharedFrom(this);
  const bool isFinished = co_await finishAsync();
  _isClosing = false;
  if (isFinished && Resolve<IUIService>()->CurrentPage() == self) OnBackRequested();
}

Task<> MainViewModel::closeAsync() {
  const auto self = SharedFrom(this);
  if (!co_await finishAsync()) {
    _isClosing = false;
    co_return;
  }
  if (_metadataText) _metadataText->TryRefusedAgain();
  co_await FailureOf(Resolve<IEditorService>()->CloseUniverseAsync());
  _isClosed = true;
  for (QWindow* window : QGuiApplication::topLevelWindows()) window->close();
}

void MainViewModel::OnBackRequested() {
  ClassLogger().UIAction("Editor.GoBack", {});
  Resolve<IUIService>()->GoBack();
  Safe::Run("GoBack", [] { return Resolve<IEditorService>()->CloseUniverseAsync(); });
}

}  // namespace Ivra::UI::Editor
