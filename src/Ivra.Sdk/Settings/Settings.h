#pragma once
#include "Ivra.Ink/Ink.h"
#include "Ivra.Sdk/Settings/ISettings.h"
#include "Ivra.Sdk/Universes/ProjectStore.h"

namespace Ivra::Sdk {

// Settings store these as their numbers.
enum class StartPageMode { Default, Map, Categories, None, Loading, UniverseSelector };
enum class ConcatAsPdfMode { Enable, Disable, UserChoice };
enum class SideBarSide { None = 0, Left = 2, Right = 4 };

constexpr auto NamesOf(StartPageMode) {
  using enum StartPageMode;
  return EnumNames<StartPageMode>({{Default, "Default"},
                                   {Map, "Map"},
                                   {Categories, "Categories"},
                                   {None, "None"},
                                   {Loading, "Loading"},
                                   {UniverseSelector, "UniverseSelector"}});
}
constexpr auto NamesOf(ConcatAsPdfMode) {
  using enum ConcatAsPdfMode;
  return EnumNames<ConcatAsPdfMode>({{Enable, "Enable"}, {Disable, "Disable"}, {UserChoice, "UserChoice"}});
}
constexpr auto NamesOf(SideBarSide) {
  using enum SideBarSide;
  return EnumNames<SideBarSide>({{None, "None"}, {Left, "Left"}, {Right, "Right"}});
}

/// Every key of the application's settings, one a line. What a normal or a kiosk installation begins with, beyond
/// these defaults, stands in Ivra.Core.UI/Services/Settings/Defaults.
namespace Settings {

/// Whether this is a kiosk. Turning it on or off exchanges the built-in layer of settings at once.
constexpr UserSetting<bool> Kiosk{{u"kova.kiosk"}};
constexpr Setting<bool> Offline{u"kova.offline"};
/// Hides the sample universes. Always true in a build that has none.
extern const DerivedSetting<bool> DisableDemosContent;

namespace Start {
extern const DerivedSetting<bool> DisableReviews;
namespace Ui {
constexpr Setting<StartPageMode> Mode{u"kova.start.ui.mode"};
constexpr Setting<bool> HideLogo{u"kova.start.ui.hideLogo"};
}  // namespace Ui
namespace Sources {
constexpr Setting<bool> Hide{u"kova.start.sources.hide"};
/// The source that the start page shows first: its `UId`, or a folder's path.
constexpr UserSetting<QString> Default{{u"kova.start.sources.default"}};
extern const DerivedSetting<QString> DefaultUId;
/// The host of the web page to which shared links to a source lead: "www.example.com".
constexpr Setting<QString> ShareHost{u"kova.start.sources.shareHost"};
}  // namespace Sources
namespace Projects::New {
/// Hides the way to a new project. Only while the stored projects are shown.
extern const DerivedSetting<bool> Hide;
}  // namespace Projects::New
namespace Projects::New::EmptyUniverse {
constexpr Setting<bool> Hide{u"kova.start.projects.new.emptyUniverse.hide"};
constexpr UserSetting<QString> Name{{u"kova.start.projects.new.emptyUniverse.name"}};
}  // namespace Projects::New::EmptyUniverse
namespace Projects::Open {
constexpr Setting<bool> Hide{u"kova.start.projects.open.hide"};
constexpr Setting<bool> DisableDelete{u"kova.start.projects.open.disableDelete"};
constexpr Setting<bool> AnySource{u"kova.start.projects.open.anySource"};
}  // namespace Projects::Open
}  // namespace Start

namespace Tutorial {
constexpr Setting<bool> Disable{u"kova.tutorial.disable"};
constexpr Setting<bool> SkipEnd{u"kova.tutorial.skipEnd"};
extern const DerivedSetting<bool> SkipOffice365;
extern const DerivedSetting<bool> ForceOffice365;
extern const DerivedSetting<bool> SkipInstallDemo;
extern const DerivedSetting<bool> SkipAnalyticsAgreement;
}  // namespace Tutorial

namespace Workspace {
constexpr UserSetting<bool> EnableItemRotation{{u"kova.workspace.enableItemRotation"}};
constexpr UserSetting<std::optional<bool>> EnableTape{{u"kova.workspace.enableTape"}};
constexpr UserSetting<double> AutoResetInterval{{u"kova.workspace.AutoResetInterval"}};
constexpr Setting<bool> DisablePen{u"kova.workspace.disablePen"};
constexpr Setting<bool> DisableSaving{u"kova.workspace.disableSaving"};
constexpr Setting<bool> DisableExit{u"kova.workspace.disableExit"};
constexpr Setting<bool> DisableBackgroundItemsPreparation{u"kova.workspace.disableBackgroundItemsPreparation"};
constexpr Setting<ProjectStore> StorePolicy{u"kova.workspace.storePolicy", ProjectStore::Universe};
namespace Ui {
constexpr Setting<bool> DisableSelection{u"kova.workspace.ui.disableSelection"};
constexpr Setting<bool> DisableImported{u"kova.workspace.ui.disableImported"};
constexpr Setting<bool> DisableHistory{u"kova.workspace.ui.disableHistory"};
constexpr Setting<bool> DisableShare{u"kova.workspace.ui.disableShare"};
constexpr Setting<bool> DisableSaveAs{u"kova.workspace.ui.disableSaveAs"};
constexpr Setting<bool> DisableOpenExternal{u"kova.workspace.ui.disableOpenExternal"};
constexpr Setting<bool> DisableIntegratedToolbox{u"kova.workspace.ui.disableIntegratedToolbox"};
constexpr Setting<bool> DisableDuplicate{u"kova.workspace.ui.disableDuplicate"};
constexpr Setting<bool> DisableCapture{u"kova.workspace.ui.disableCapture"};
constexpr Setting<bool> DisableStandardToolbox{u"kova.workspace.ui.disableStandardToolbox"};
constexpr Setting<bool> DisableAdvancedSettings{u"kova.workspace.ui.disableAdvancedSettings"};
constexpr Setting<bool> DisableFavoriteActionAsMenuAction{u"kova.workspace.ui.disableFavoriteActionAsMenuAction"};
}  // namespace Ui
namespace Share {
constexpr Setting<bool> DisableSaveAsAction{u"kova.workspace.share.disableSaveAsAction"};
constexpr Setting<bool> DisableShareAction{u"kova.workspace.share.disableShareAction"};
constexpr Setting<bool> DisableSelectionOption{u"kova.workspace.share.disableSelectionOption"};
}  // namespace Share
namespace Share::ConcatAsPdf {
constexpr Setting<ConcatAsPdfMode> Mode{u"kova.workspace.share.concatAsPdf.mode"};
constexpr Setting<QString> FileName{u"kova.workspace.share.concatAsPdf.fileName"};
}  // namespace Share::ConcatAsPdf
namespace Sidebars::Left {
constexpr UserSetting<bool> IsPinned{{u"kova.workspace.sidebars.left.isPinned"}};
}
namespace Sidebars::Right {
constexpr UserSetting<bool> IsPinned{{u"kova.workspace.sidebars.right.isPinned"}};
}
namespace Manipulation {
extern const DerivedSetting<int> Deadzone;
constexpr Setting<int> TapDuration{u"kova.workspace.manipulation.tapDuration", 100};
constexpr Setting<int> TapDeadzone{u"kova.workspace.manipulation.tapDeadzone", 20};
}  // namespace Manipulation
namespace Ink {
constexpr UserSetting<Ivra::Ink::InkColor> Color{{u"kova.workspace.ink.color", Ivra::Ink::InkColor::Black}};
constexpr UserSetting<QString> PenName{{u"kova.workspace.ink.penName", "Fine"}};
}  // namespace Ink
namespace Presenter {
constexpr UserSetting<std::optional<SideBarSide>> Position{{u"kova.workspace.presenter.position"}};
}
}  // namespace Workspace

namespace Sources {
/// The folders that an administrator names as sources.
constexpr Setting<std::optional<QStringList>> Local{u"kova.sources.local"};
}  // namespace Sources

namespace Sync {
constexpr Setting<int> NbMaxErrors{u"kova.sync.nbMaxErrors"};
constexpr Setting<quint32> NbMaxRetryOnStatusCodeError{u"kova.sync.nbMaxRetryOnStatusCodeError"};
namespace SmallDownloads {
constexpr Setting<quint32> MaxFileSize{u"kova.sync.smallDownloads.maxFileSize"};
constexpr Setting<int> MaxParallelRequests{u"kova.sync.smallDownloads.maxParallelRequests"};
constexpr Setting<quint32> NbSecondsBetweenRetry{u"kova.sync.smallDownloads.nbSecondsBetweenRetry"};
}  // namespace SmallDownloads
namespace LargeDownloads {
constexpr Setting<int> MaxParallelRequests{u"kova.sync.largeDownloads.maxParallelRequests"};
}
}  // namespace Sync

namespace Storage {
constexpr Setting<int> MaxImportFileNameLength{u"kova.storage.maxImportFileNameLength", 30};
constexpr Setting<int> MaxProjectNameLength{u"kova.storage.maxProjectNameLength", 30};
}  // namespace Storage

namespace Support {
/// The mailbox for feedback. Without one, the application does not ask for feedback.
constexpr Setting<QString> Address{u"kova.support.address"};
}  // namespace Support

namespace Notifications {
constexpr Setting<JsonObject> Values{u"kova.notifications"};
/// The address to which a web pop-up's answers are posted: what its script hands to `PostData`.
constexpr Setting<QString> AnswerAddress{u"kova.notificationAnswerAddress"};
}  // namespace Notifications

namespace Universes {
constexpr Setting<JsonObject> SharedMetadata{u"kova.universes.sharedMetadata"};
}

namespace Accounts::Microsoft {
constexpr Setting<QString> Authority{u"kova.accounts.microsoft.authority", "https://login.microsoftonline.com/"};
constexpr Setting<QString> Graph{u"kova.accounts.microsoft.graph", "https://graph.microsoft.com"};
/// Of Outlook on the web.
constexpr Setting<QString> OutlookWeb{u"kova.accounts.microsoft.outlookWeb", "https://outlook.office.com"};
/// The service that lists Power BI reports, and what a token for it is asked for.
constexpr Setting<QString> PowerBI{u"kova.accounts.microsoft.powerBI", "https://api.powerbi.com"};
constexpr Setting<QString> PowerBIResource{u"kova.accounts.microsoft.powerBIResource",
                                           "https://analysis.windows.net/powerbi/api"};
/// The domain of SharePoint Online's servers: "contoso.sharepoint.com" is the tenant "contoso.onmicrosoft.com".
constexpr Setting<QString> SharePointDomain{u"kova.accounts.microsoft.sharePointDomain", "sharepoint.com"};
constexpr Setting<QString> TenantDomain{u"kova.accounts.microsoft.tenantDomain", "onmicrosoft.com"};
namespace ClientIds {
constexpr Setting<QString> Graph{u"kova.accounts.microsoft.clientIds.graph"};
constexpr Setting<QString> Dynamics{u"kova.accounts.microsoft.clientIds.dynamics"};
constexpr Setting<QString> PowerBI{u"kova.accounts.microsoft.clientIds.powerBI"};
constexpr Setting<QString> Outlook{u"kova.accounts.microsoft.clientIds.outlook"};
}  // namespace ClientIds
}  // namespace Accounts::Microsoft

}  // namespace Settings
}  // namespace Ivra::Sdk

namespace Ivra {
namespace Settings = Sdk::Settings;
using Sdk::ConcatAsPdfMode, Sdk::SideBarSide, Sdk::StartPageMode;
}  // namespace Ivra
