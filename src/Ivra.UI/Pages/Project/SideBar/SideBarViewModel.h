#pragma once
#include "Ivra.Framework/Imaging/PictureSource.h"
#include "Ivra.Framework/UI/Navigation/PageStack.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Ivra.UI/Pages/Common/ProjectDetailsViewModel.h"
#include "Ivra.UI/Pages/Project/SideBar/IPinSideBar.h"
#include "Ivra.UI/Pages/Project/SideBar/ImportActionsGroup.h"

namespace Ivra::UI {

class InkPalette;
class ProjectExit;

/// One of the project page's two bars: the project's actions above, the toolbox below. Each opens, fades and closes
/// by itself.
class SideBarViewModel final : public Ivra::Framework::UI::ViewModelBase, public IPinSideBar {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The project page makes it.")

 public:
  enum class Panel { Templates, Palette, Activities, Settings, None };
  Q_ENUM(Panel)

  IVRA_READONLY_PROPERTY(bool, IsRight, isRight)
  IVRA_READONLY_PROPERTY(bool, IsOpen, isOpen, false)
  IVRA_READONLY_PROPERTY(bool, IsFaded, isFaded, false)
  IVRA_READONLY_PROPERTY(bool, IsPinned, isPinned, false)
  /// False while a panel holds the bar open.
  IVRA_READONLY_PROPERTY(bool, IsPinButtonEnabled, isPinButtonEnabled, true)
  IVRA_COMMAND(PinMenuCommand, pinMenuCommand)
  /// The universe's picture for the menu button, or empty.
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, CustomMenuIconSource, customMenuIconSource)

  /// The project has been saved before, and so has a name.
  IVRA_COMPUTED_PROPERTY(bool, CanSave, canSave)
  Q_PROPERTY(Ivra::UI::ProjectDetailsViewModel* details READ Details CONSTANT)
  IVRA_COMMAND(RenameProjectCommand, renameProjectCommand)

  // The settings may take each action away.
  IVRA_READONLY_PROPERTY(bool, OffersHome, offersHome)
  IVRA_READONLY_PROPERTY(bool, OffersSave, offersSave)
  IVRA_READONLY_PROPERTY(bool, OffersShare, offersShare)
  IVRA_COMMAND(HomeAction, homeAction)
  IVRA_COMMAND(SaveProjectAction, saveProjectAction)
  IVRA_COMMAND(ShareAction, shareAction)
  Q_PROPERTY(Ivra::UI::ImportActionsGroup* importActionGroup READ ImportActionGroup CONSTANT)

  IVRA_READONLY_PROPERTY(bool, TemplateMenuDisabled, templateMenuDisabled)
  /// `None` until the bar is first opened.
  IVRA_READONLY_PROPERTY(Panel, CurrentPanel, currentPanel, Panel::None)
  Q_PROPERTY(Ivra::Framework::UI::PageStack* toolbox READ Toolbox CONSTANT)

 public:
  SideBarViewModel(SideBarSide side, std::shared_ptr<IProject> project, std::shared_ptr<ProjectExit> exit,
                   std::shared_ptr<InkPalette> palette);
  void Cleanup() override;

  ProjectDetailsViewModel* Details() const { return _details.get(); }
  ImportActionsGroup* ImportActionGroup() const { return _import.get(); }
  PageStack* Toolbox() { return &_toolbox; }

  /// In a kiosk it leaves the project instead.
  Q_INVOKABLE void ToggleOpen();
  /// Somebody has swiped it away.
  Q_INVOKABLE void Close() { setState(SideBarState::Close); }
  Q_INVOKABLE void OnUserInteraction();
  Q_INVOKABLE void ShowPanel(Ivra::UI::SideBarViewModel::Panel panel);

  SideBarState State() const override { return _state; }
  void RequestPin() override;
  void ResetPin() override;

 Q_SIGNALS:
  void saved();

 private:
  void setState(SideBarState state);
  void onLeftAlone();
  const Sdk::UserSetting<bool>& pinSetting() const;
  Page pageOf(Panel panel);
  Task<> goHomeAsync();
  Task<> renameAsync();

  const std::shared_ptr<IProject> _project;
  const std::shared_ptr<ProjectExit> _exit;
  const std::shared_ptr<InkPalette> _palette;
  const std::shared_ptr<ProjectDetailsViewModel> _details;
  const std::shared_ptr<ImportActionsGroup> _import;
  PageStack _toolbox{this};
  SideBarState _state = SideBarState::Close;
  bool _wasPinnedBeforeRequest = false;
  Timer _leftAlone;
  Subscription _following;
};

}  // namespace Ivra::UI
