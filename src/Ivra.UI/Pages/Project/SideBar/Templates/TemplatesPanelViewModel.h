#pragma once
#include "Ivra.Framework/UI/ViewModels/PageViewModelBase.h"
#include "Ivra.UI/Pages/Project/SideBar/Templates/ToolboxEntries.h"

namespace Ivra::UI {

/// The toolbox's notes, sheets, boards and template folders. What is used most stands last, nearest to the hand.
class TemplatesPanelViewModel final : public Ivra::Framework::UI::PageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A side bar makes it.")
  IVRA_LIST(actionGroups)

 public:
  static constexpr auto View = "qrc:/Ivra/UI/Pages/Project/SideBar/Templates/TemplatesPanel.qml";

  explicit TemplatesPanelViewModel(const std::shared_ptr<IProject>& project);

  const Framework::UI::ReadOnlyViewModelList<ActionGroupViewModel>& ActionGroups() const { return _actionGroups; }

 private:
  void populate(IProject& project);
  /// On top of the others; null, and no group, without entries.
  std::shared_ptr<ActionGroupViewModel> add(const QString& key, const QString& glyph,
                                            std::vector<ToolboxEntry> entries);

  ViewModelList<ActionGroupViewModel> _actionGroups;
};

}  // namespace Ivra::UI
