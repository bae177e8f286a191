#pragma once
#include <QAbstractItemModel>
#include <QPointer>

#include "Ivra.BasePlugin/Web/Bridge/PageBridge.h"
#include "Ivra.BasePlugin/Web/IWebViewCoreContext.h"
#include "Ivra.BasePlugin/Web/Internal/PagePlaces.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Common/Web/PageFrame.h"
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Sdk/Board/IInteractionManager.h"
#include "Ivra.Slides/Paging/SlideshowCommands.h"

namespace Ivra::Common {
class WebProfile;
}

namespace Ivra::BasePlugin {

/// The view-model of an item that shows pages in a `WebViewBase`. It remembers where the page is, decides where it may
/// go, and knows which pages are the item's own: only they may use the bridge, or what the item's metadata permits.
class WebViewModelBase : public Ivra::Common::ItemViewModelBase, public Sdk::ITextInput {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(QString, Title, title)
  IVRA_READONLY_PROPERTY(bool, IsLoading, isLoading, true)
  /// A file from the page is on its way onto the board.
  IVRA_READONLY_PROPERTY(bool, IsReceiving, isReceiving, false)
  /// What went wrong, and what to do about it, in the user's words; empty while all is well.
  IVRA_READONLY_PROPERTY(QString, Failure, failure)
  IVRA_READONLY_PROPERTY(QString, FailureAdvice, failureAdvice)
  /// The user has handed the fingers to the page.
  IVRA_READONLY_PROPERTY(bool, IsManipulating, isManipulating, false)
  IVRA_READONLY_PROPERTY(bool, CanGoBack, canGoBack, false)
  IVRA_COMPUTED_PROPERTY(bool, CanStartManipulation, canStartManipulation)
  IVRA_COMPUTED_PROPERTY(QColor, ActivityBrush, activityBrush)
  /// Null unless the item has pages to turn.
  IVRA_READONLY_PROPERTY(Ivra::Slides::SlideshowCommands*, PageCommands, pageCommands, nullptr)
  IVRA_COMMAND(GoBackCommand, goBackCommand)
  IVRA_COMMAND(StartManipCommand, startManipCommand)
  IVRA_COMMAND(PreviousCommand, previousCommand)
  IVRA_COMMAND(NextCommand, nextCommand)

  // These never change.
  Q_PROPERTY(bool isToggleMode READ IsToggleMode CONSTANT)
  Q_PROPERTY(bool showChrome READ ShowChrome CONSTANT)
  Q_PROPERTY(bool isBackground READ IsBackground CONSTANT)
  Q_PROPERTY(bool isCopy READ IsCopy CONSTANT)
  Q_PROPERTY(QColor backgroundColor READ BackgroundColor CONSTANT)
  /// Behind a page that has no background of its own.
  Q_PROPERTY(QColor pageColor READ PageColor CONSTANT)
  Q_PROPERTY(double viewportWidth READ ViewportWidth CONSTANT)
  Q_PROPERTY(QObject* profile READ Profile CONSTANT)
  Q_PROPERTY(QString startScript READ StartScript CONSTANT)
  /// Each runs by itself in every page, once that is read.
  Q_PROPERTY(QStringList pageScripts READ PageScripts CONSTANT)
  Q_PROPERTY(QString browserName READ BrowserName CONSTANT)
  Q_PROPERTY(QString browserVersion READ BrowserVersion CONSTANT)
  Q_PROPERTY(bool opensDevTools READ OpensDevTools CONSTANT)
  /// How long a page may take to answer, in milliseconds; 0 for ever.
  Q_PROPERTY(int scriptTimeout READ ScriptTimeout CONSTANT)

 public:
  /// The engine's names for how a navigation came about.
  enum class NavigationType { LinkClicked, Typed, FormSubmitted, BackForward, Reload, Other, Redirect };

  bool IsToggleMode() const { return Web.Mode == ManipulationMode::Toggle; }
  bool ShowChrome() const { return Web.ShowChrome; }
  bool IsBackground() const;
  /// It is only drawn for an export: it runs the page again, but that must leave no trace.
  bool IsCopy() const { return Instance().RenderOnly(); }
  QColor BackgroundColor() const { return Web.TransparentBackground ? QColor(Qt::transparent) : Web.BackgroundColor; }
  QColor PageColor() const { return Web.TransparentBackground ? Qt::transparent : Qt::white; }
  double ViewportWidth() const { return Web.Viewport.width(); }
  QObject* Profile() const;
  QString StartScript() const;
  QStringList PageScripts() const;
  static QString BrowserName() { return "Qt WebEngine"; }
  static QString BrowserVersion();
  bool OpensDevTools() const { return Web.OpenDevTools && !IsCopy(); }
  int ScriptTimeout() const;

  // Called by the view.
  /// The page can be navigated from now on. Called again for a new page, after the old one has failed.
  Q_INVOKABLE void OnPageReady(Ivra::Common::PageFrame* frame);
  /// Whether the page may go there; otherwise something else has happened in its place.
  Q_INVOKABLE bool OnNavigationStarting(const QUrl& address, int type, bool isMainFrame, int loadProgress);
  /// The first of the page has come.
  Q_INVOKABLE void OnAnswered() { _silence.Stop(); }
  /// `behind` is the part of the engine's history that it can go back to.
  Q_INVOKABLE void OnNavigationCompleted(const QUrl& address, const QString& title, bool canGoBack,
                                         QAbstractItemModel* behind);
  /// The page has changed its address without being loaded anew.
  Q_INVOKABLE void OnMovedWithin(const QUrl& address, const QString& title, bool canGoBack, QAbstractItemModel* behind);
  /// That of the document, unless the item has its own.
  Q_INVOKABLE void ShowTitle(const QString& document);
  /// Without a `failure` afterwards, the page stays as it is: it has somebody's form, with what they have typed.
  Q_INVOKABLE void OnNavigationFailed(const QString& reason, bool canGoBack);
  /// Shows that in the page's place. A tap loads it again.
  Q_INVOKABLE void Fail(const QString& what, const QString& advice);
  /// It came to nothing, and the page stays where it was.
  Q_INVOKABLE void OnNavigationStopped(bool canGoBack) {
    SetIsLoading(false);
    offerWayBack(canGoBack);
  }
  /// Whether it is a file of an item, and no site.
  Q_INVOKABLE static bool IsFile(const QUrl& address);
  Q_INVOKABLE void OnNewWindow(const QUrl& address);
  Q_INVOKABLE QString OnMessage(const QUrl& origin, const QString& name, const QString& text);
  Q_INVOKABLE bool IsPermitted(const QUrl& origin) const;
  /// What users call it; never empty.
  Q_INVOKABLE QString NameOf(const QUrl& origin) const;
  /// The user's answer to `serverWanted`, which holds for as long as the item is shown.
  Q_INVOKABLE void AnswerServer(const QString& server, bool isAllowed);
  /// The page that has asked is gone. The next one may ask again.
  Q_INVOKABLE void ForgetServer(const QString& server);
  /// The answer to `choicesWanted`.
  Q_INVOKABLE void Choose(const QString& list, int choice);
  /// Both get the engine's request: a page asks for the user's files, or has one to save. `isFirst` where the view has
  /// shown no page: its very address leads to a file.
  Q_INVOKABLE void OnFilesWanted(QObject* request);
  Q_INVOKABLE void OnDownload(QObject* download, bool isFirst);
  /// The answer to `fileWanted`. Null where the link leads nowhere.
  Q_INVOKABLE void OnFile(const QUrl& link, QObject* download);
  Q_INVOKABLE bool ToleratesCertificate() const { return Web.UseLegacyEngine && Web.SslDisabled; }
  /// The page has got the keyboard, or lost it.
  Q_INVOKABLE void FollowKeyboard();
  Q_INVOKABLE void LoadAgain();
  Q_INVOKABLE void HideOnRender(QQuickItem* element, bool alsoWhileMoving);

 Q_SIGNALS:
  void navigationWanted(const QUrl& address, const QString& html);
  /// The engine is to download what the link leads to, while the page stays where it is.
  void fileWanted(const QUrl& link);
  void scriptWanted(const QString& script);
  void backWanted();
  /// A new page is to take the place of the one that failed.
  void restartWanted();
  void browserInfoWanted();
  /// The item's own page, by its name, wants to reach that server, and the user must be asked.
  void serverWanted(const QString& page, const QString& server);
  void keyboardWanted(bool isWanted);
  /// Somebody has touched a list of the page there. It is a JSON text, as `StartScript` writes it.
  void choicesWanted(const QString& list, QPointF touch);
  /// Something is to be said to the user, in the item.
  void told(const QString& text);

 protected:
  /// Instance data: the `Site` of the one that has opened this page.
  static constexpr auto SiteKey = "web.site";

  void OnInitialize() final;
  void OnCleanup() override;

  /// The page is there, and empty.
  virtual void OnCoreReady() = 0;
  virtual void OnInitialized() {}
  /// Whether the link leads to a file that may be imported.
  virtual bool ShouldHandleNavigation(const QUrl& /*address*/) const { return false; }
  virtual bool NewWindowOnNavigation() const { return false; }
  virtual void OnNewWindowRequested(const QUrl& address);
  /// Called for each page that has loaded, and for each new view within one, with the address that led there.
  virtual void OnPageShown(const QUrl& /*place*/) {}
  /// Whether the address belongs to the item's local content.
  virtual bool IsOwnFile(const QUrl& /*address*/) const { return false; }

  void Open(const QUrl& address);
  void OpenHtml(const QString& html, const QUrl& address) { Q_EMIT navigationWanted(address, html); }
  /// The pages there have the rights of the item's own.
  void Trust(const QUrl& address);
  bool IsOwn(const QUrl& origin) const;
  /// The next load leads on to pages with the same rights where its server says so. Only for a new page: a site that is
  /// shown already could lead on too.
  void TrustRedirects() { _trustsRedirects = true; }
  /// Whether somebody has touched the page. Until then, what a reopened page does is no change of the project.
  bool IsUsed() const { return _isUsed; }
  /// From now on, where the page goes is the user's doing, and stored.
  void Use() { _isUsed = true; }
  /// Writes to the instance's data, and marks the project as changed only if the page is used.
  void Remember(const QString& key, const Json& value);
  ItemInstanceShowSource ShowSource() const;
  Common::WebProfile& SharedProfile() const { return *_profile; }
  const std::shared_ptr<PageBridge>& Bridge() const { return _bridge; }
  /// The page may have given it to itself.
  const QUrl& ShownAddress() const { return _shown; }
  /// The address that couldn't be loaded before the page was made anew; at the first call only.
  QUrl TakeFailedAddress() { return std::exchange(_failed, {}); }

  WebSettings Web;
  /// In a kiosk, names those that share sign-ins: a tile's site, and the pages that it has opened. Whoever closes them
  /// has signed out, also where another tile leads to the same host. Empty elsewhere.
  QString Site;

 private:
  void GetFocus() override { Q_EMIT keyboardWanted(true); }
  void ReleaseFocus() override;

  void offerWayBack(bool hasHistory);
  void showView(const QUrl& address, const QString& title, bool canGoBack, const std::optional<QUrl>& place);
  QString nameIn(const QString& title) const;
  void limitRights();
  /// Now or before, in this instance.
  bool hasShownPage() const;
  void tryAgainLater(bool isServers);
  void forgetFormLater();
  Task<bool> askForServer(const QString& server);
  void openOutside(const QUrl& address);
  void showFile(const QUrl& link);
  Task<> receiveAsync(std::shared_ptr<QObject> download, QUrl link, bool isAll);
  void followManipulation();
  void followPages();
  void ensureActions();
  int pageIndex() const;
  bool canTurn(int step) const;
  void turn(int step);

  std::shared_ptr<PageBridge> _bridge;
  std::shared_ptr<Core::MenuAction> _manipulation;
  std::shared_ptr<Common::WebProfile> _profile;
  std::shared_ptr<Slides::SlideshowCommands> _turning;
  QPointer<Common::PageFrame> _frame;
  QMetaObject::Connection _touches;
  QStringList _pages;
  QStringList _ownOrigins;
  QString _listOrigin;  // Of the page whose choices are shown.
  std::stop_source _closing;
  std::map<QString, TaskSource<bool>> _servers;  // What the user says of each, or will say.
  bool _trustsRedirects = false;
  bool _isUsed = false;
  bool _isTyping = false;      // In a field of the page.
  bool _canReturn = false;     // From a file that is missing, or to a form that was refused.
  bool _isSending = false;     // Somebody's form. Its address alone would load a page that may thank them for it.
  QUrl _ownForm;               // To which the page has last sent a form of its own accord.
  bool _renewsItself = false;  // It does so again and again. One that only checks its visitor first does it once.
  std::optional<Milliseconds> _lastSubmission;  // Of a form by hand, until its page is asked for.
  bool _hasHistory = false;
  QUrl _before;  // What was shown before a link that failed: the engine forgets it with its history.
  bool _isFirstNavigation = true;
  bool _isServerAway = false;  // It has failed since a page last came.
  QUrl _shown;
  PagePlaces _places;
  QUrl _requested;
  QUrl _failed;
  QUrl _awaited;  // The link whose file was asked for last.
  Timer _retry, _silence;
  Milliseconds _rest{0};
  Milliseconds _lastFailure{0};
};

}  // namespace Ivra::BasePlugin
