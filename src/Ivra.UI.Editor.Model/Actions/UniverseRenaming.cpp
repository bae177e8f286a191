#include "Ivra.UI.Editor.Model/Actions/UniverseRenaming.h"

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.UI.Editor.Model/Files/StoreNames.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

namespace Ivra::UI::Editor {

Task<> UniverseRenaming::DoAsync(ItemProgressInfo) {
  const auto self = shared_from_this();
  const auto universe = _universe.lock();
  if (!universe) throw InvalidOperationException(Res::Get("Editor.Closed"));
  universe->Changing.Raise();
  const auto hold = co_await universe->EnterAsync();
  if (!StoreNames::IsValid(_name)) throw ArgumentException(Res::Format("Editor.InvalidName", _name));
  // "Sales, Fair" stays among the sales, and "2 - Fair" in its place.
  const QString before = universe->RootPath().Name(), friendly = universe->Info()->FriendlyName().trimmed();
  if (before.endsWith(friendly)) _name = before.chopped(friendly.size()) + _name;
  if (_name == before) co_return;
  Logger("UniverseRenaming").Info("[Do action] Rename the universe to '" + _name + "'");
  _name = co_await universe->RenameAsync(_name);
  universe->History()->PushUndoRedoAction(self);
}

Task<> UniverseRenaming::UndoAsync() {
  const auto self = shared_from_this();
  const auto universe = _universe.lock();
  if (!universe) co_return;
  _name = co_await universe->RenameAsync(_name);
  universe->SetSelectedItem(universe->RootItem());
}

}  // namespace Ivra::UI::Editor
