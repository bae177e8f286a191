#pragma once
#include "Ivra.Sdk/Editor/IDoAction.h"
#include "Ivra.UI.Editor.Model/History/UndoRedoHistory.h"

namespace Ivra::UI::Editor {

class UniverseEditor;

/// Gives the universe's own folder another name.
class UniverseRenaming final : public IDoAction,
                               public IUndoRedoHistoryAction,
                               public std::enable_shared_from_this<UniverseRenaming> {
 public:
  UniverseRenaming(const std::shared_ptr<UniverseEditor>& universe, QString name)
      : _universe(universe), _name(std::move(name)) {}

  Task<> DoAsync(ItemProgressInfo progress) override;
  Task<> UndoAsync() override;

 private:
  std::weak_ptr<UniverseEditor> _universe;
  QString _name;  // The one that the folder does not have now.
};

}  // namespace Ivra::UI::Editor
