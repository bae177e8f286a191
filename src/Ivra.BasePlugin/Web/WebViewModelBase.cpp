#include "Ivra.BasePlugin/Web/WebViewModelBase.h"

#include <QQuickWindow>

#include "Ivra.BasePlugin/Common/AboutAction.h"
#include "Ivra.BasePlugin/Web/PageFiles.h"
#include "Ivra.Common/Web/LocalSites.h"
#include "Ivra.Common/Web/WebProfile.h"
#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Items/IPendingInput.h"
#include "Ivra.Sdk/Project/PagesId.h"

namespace Ivra::BasePlugin {
namespace {

constexpr auto ManipulatingKey = "web.isManipulating";
constexpr auto PagesKey = "web.pages";
constexpr auto CurrentPageKey = "web.currentPage";
constexpr auto DocumentTitleKey = "web.documentTitle";
// From a touch to the file that it is for: a server may have to make a report first.
constexpr auto LongestPreparation = 60s;
constexpr Milliseconds ShortestRest = 30s, LongestRest = 10min;
constexpr Milliseconds Blink = 2s;  // A server is mostly away for a moment, and an audience may look on.
constexpr Milliseconds LongestSilence = 2min, LongestPatience = 10min;

/// As a page's `location.origin` has it. Empty for an origin that is none.
QString originOf(const QUrl& address) {
  if (!IsWebAddress(address)) return {};
  const int standard = address.scheme() == u"https" ? 443 : 80;
  const int port = address.port(standard);
  return address.scheme() + "://" + address.host() + (port == standard ? QString() : ':' + QString::number(port));
}

/// The engine's reason, "-105 net::ERR_NAME_NOT_RESOLVED", in the user's words.
QString explain(const QString& reason) {
  const int code = reason.section(u' ', 0, 0).toInt();
  if (code == -105 || code == -137) return Res::Get("Web.Failure.NotFound");
  if (code == -106 || code == -21) return Res::Get("Web.Failure.Offline");
  if (code <= -200 && code > -300) return Res::Get("Web.Failure.Certificate");
  return Res::Get(code <= -100 && code > -200 ? "Web.Failure.Unreachable" : "Web.Failure.Other");
}

bool leadsToPerson(const QUrl& address) { return address.scheme() == u"mailto" || address.scheme() == u"tel"; }

QString quoted(const QString& text) { return PrintJsonText(Json(text)); }

QList<QUrl> addressesOf(const QAbstractItemModel& history) {
  constexpr int UrlRole = Qt::UserRole;
  QList<QUrl> addresses;
  for (int row = 0; row < history.rowCount(); ++row)
    addresses.append(history.data(history.index(row, 0), UrlRole).toUrl());
  return addresses;
}

}  // namespace

void WebViewModelBase::OnInitialize() {
  // First: `OnCleanup` needs it, and the engine may not load.
  _bridge = std::make_shared<PageBridge>(SharedInstance());
  const auto context = Instance().Item()->Extension<IWebViewCoreContext>();
  Web = context->Web();
  if (Common::WebProfile::IsForVisitors()) Web.StoreCookiesFrom.clear();
  const QString ownSite = Web.IsLocal ? Web.LocalStreamDomain : Instance().Item()->Id();
  if (Resolve<ISettings>()->Get(Settings::Kiosk)) Site = Instance().Data().GetValue(SiteKey, ownSite);
  _profile = Common::WebProfile::Get({.Script = Web.ExternalScript,
                                      .Style = Web.ExternalCSS,
                                      .ToleratesCertificates = ToleratesCertificate(),
                                      .IsBackground = IsBackground(),
                                      .Site = Site});
  _isUsed = !hasShownPage();
  // Every opening begins outside of the page. That is no change of the project.
  if (Instance().Data().HasValue(ManipulatingKey)) Instance().Data().AddInitialValue(ManipulatingKey, Json());

  _bridge->Start();
  limitRights();
  Listening += _bridge->ScriptWanted.Subscribe([this](const QString& call) {
    // Another site may be there by now, and may have replaced every function: only operators are safe from it.
    QStringList own;
    for (const QString& origin : _ownOrigins) own.append("location.origin === " + quoted(origin));
    if (!own.isEmpty()) Q_EMIT scriptWanted("if (" + own.join(" || ") + ") { " + call + " }");
  });

  // A finger leaves the keyboard with whoever types. What they had typed for this page counts, as with a mouse.
  Listening += _bridge->AnswerWanted.Subscribe([this](const QString& key) {
    const auto project = Instance().Project();
    if (project && _frame)  // Nobody else has begun to type so soon after the tap.
      Sdk::IPendingInput::StoreAll(*project, key, _frame->LastTap() + 100ms);
  });

  OnDataChanged(ManipulatingKey, [this] { followManipulation(); });
  OnDataChanged(PagesKey, [this] { followPages(); });
  OnDataChanged(CurrentPageKey, [this] { followPages(); });
  if (!IsBackground() && !IsCopy()) ensureActions();
  OnInitialized();
  followManipulation();
  followPages();
}

/// For what the project itself brings: it may have come by mail, and what it says of its own content grants nothing.
/// Its links have got their rights from the universe, if at all, and that must still say so.
void WebViewModelBase::limitRights() {
  using enum Core::ItemRelativeOriginType;
  const auto origin = Instance().Item()->RelativeOrigin().Type;
  if (origin != Imported && origin != Captured && origin != Plugin) return;

  const auto project = Instance().Project();
  if (Web.IsLocal && project)  // Or a page of the same name would read here what it has kept in another project.
    Web.LocalStreamDomain.insert(Web.LocalStreamDomain.size() - Common::LocalSites::Domain.size(),
                                 project->FindData<QString>(Sdk::PagesId).value_or(QString()));
  const bool isGranted = project && project->UniverseMetadata().GetValue("web.allowAllPermissionRequests", false);
  Web.AllowAllPermissionRequests = Web.AllowAllPermissionRequests && isGranted && !Web.IsLocal;
  _bridge->Proxy().Ask = [weak = WeakFrom(this)](const QString& server) {
    const auto self = weak.lock();
    return self ? self->askForServer(server) : TaskFromResult(false);
  };
}

Task<bool> WebViewModelBase::askForServer(const QString& server) {
  if (IsCopy()) return TaskFromResult(false);
  const auto [question, isNew] = _servers.try_emplace(server);
  const Task<bool> answer = question->second.GetTask();
  if (isNew) Q_EMIT serverWanted(NameOf(QUrl(_ownOrigins.value(0))), server);
  return answer;
}

void WebViewModelBase::AnswerServer(const QString& server, bool isAllowed) {
  const auto question = _servers.find(server);
  if (question == _servers.end()) return;
  question->second.SetResult(isAllowed);
}

void WebViewModelBase::ForgetServer(const QString& server) {
  AnswerServer(server, false);
  _servers.erase(server);
}

bool WebViewModelBase::hasShownPage() const { return Instance().Data().HasValue(DocumentTitleKey); }

void WebViewModelBase::OnCleanup() {
  _closing.request_stop();
  _bridge->Stop();
  if (Instance().Data().HasValue(ManipulatingKey)) Instance().Data().AddInitialValue(ManipulatingKey, Json());
}

bool WebViewModelBase::IsBackground() const { return Core::IsBackground(*Instance().Item()); }
QObject* WebViewModelBase::Profile() const { return _profile->Object(); }
QString WebViewModelBase::BrowserVersion() { return Common::WebProfile::EngineVersion(); }

int WebViewModelBase::ScriptTimeout() const {
  return Web.UseLegacyEngine ? static_cast<int>(Web.LongRunningScriptTimeout.count()) : 0;
}

bool WebViewModelBase::IsFile(const QUrl& address) { return Common::LocalSites::IsLocal(address); }

// What runs in the pages.

QString WebViewModelBase::StartScript() const {
  const QString common = R"(
    const takesText = element => element instanceof HTMLElement && (element.isContentEditable || element.matches(
      'textarea, input:not([type=button], [type=checkbox], [type=color], [type=file], [type=image], [type=radio], [type=range], [type=reset], [type=submit])'));
    addEventListener('focusin', event => { if (takesText(event.target)) send('focus', 'in') }, true);
    addEventListener('focusout', event => { if (takesText(event.target)) send('focus', 'out') }, true);
    // While somebody types elsewhere, a tap doesn't bring the keyboard here, and a field gets no 'focusin' without it.
    const focused = root => root.activeElement?.shadowRoot ? focused(root.activeElement.shadowRoot) : root.activeElement
    addEventListener('click', () => { if (takesText(focused(document))) send('type', '') }, true);
    // Many pages disable their button once it is pressed, and it must work again if the form can't be sent.
    let enabled = [], sent = []
    addEventListener('click', () => enabled = [...document.querySelectorAll(':enabled')], true)
    addEventListener('formdata', ({target: form}) => sent = enabled.filter(element => element.form === form), true)
    addEventListener('kovaNotSent', () => sent.forEach(element => element.disabled = false))
    addEventListener('submit', ({target: form}) => {
      if (navigator.userActivation.hasBeenActive) send('submit', '')  // Or the page renews itself by its own form.
      // A window of its own would get the form's address alone, and nothing of what was typed.
      if (form.method === 'post' && form.target === '_blank') form.target = ''
    }, true)
    // The desktop's drag of a link or picture would keep mice, pens and keys from everybody else on the board.
    addEventListener('dragstart', event => { if (!event.target.closest?.('[draggable=true]')) event.preventDefault() }, true);
    // The engine opens the choices of a list in a window of its own, which neither turns nor zooms with the item.
    let list, listId
    addEventListener('mousedown', event => {
      const touched = event.composedPath()[0]
      const opens = touched instanceof HTMLSelectElement && !touched.multiple && touched.size < 2 && !touched.matches(':disabled')
      if (!opens || event.button || event.defaultPrevented) return
      if (list !== touched) listId = String(Math.random())
      list = touched
      const box = list.getBoundingClientRect()
      const isTaken = send('choose', JSON.stringify({
        id: listId, x: box.x - event.clientX, y: box.y - event.clientY, width: box.width, height: box.height,
        options: [...list.options].filter(option => !option.hidden).map(option => ({
          index: option.index, name: option.label, details: option.parentElement.label, isEnabled: !option.matches(':disabled'), isChosen: option.selected
        }))
      }))
      if (!isTaken) return
      event.preventDefault()
      list.focus({preventScroll: true})
    })
    addEventListener('message', event => {
      if (!event.data?.kovaChoice) return
      event.stopImmediatePropagation()
      const [id, choice] = event.data.kovaChoice
      if (id !== listId || choice === list.selectedIndex) return
      list.selectedIndex = choice
      for (const name of ['input', 'change']) list.dispatchEvent(new Event(name, {bubbles: true}))
    });)";
  return Web.InjectKOVA ? common + PageBridge::Script() : common;
}

QStringList WebViewModelBase::PageScripts() const {
  QStringList scripts;
  if (!Web.ExternalCSS.isEmpty()) {
    QString style = Web.ExternalCSS;
    for (const QChar blank : {u'\r', u'\t', u'\n'}) style.replace(blank, u' ');
    scripts.append(QString("(() => { const style = document.createElement('style'); style.textContent = %1; "
                           "document.head.appendChild(style) })()")
                       .arg(quoted(style)));
  }
  if (!Web.ExternalScript.isEmpty()) scripts.append(Web.ExternalScript);
  // A drag moves the item, and must not begin to scroll the page.
  if (!IsToggleMode()) scripts.append("document.documentElement.style.touchAction = 'none';");
  return scripts;
}

QString WebViewModelBase::OnMessage(const QUrl& origin, const QString& name, const QString& text) {
  if ((name == u"choose" || name == u"type") && (!_frame || !_frame->WasTouched())) return {};
  if (name == u"focus") {
    Framework::PostHome([weak = WeakFrom(this), isIn = text == u"in"] {
      const auto self = weak.lock();
      if (!self) return;
      self->_isTyping = isIn;
      self->FollowKeyboard();
    });
  } else if (name == u"type") {
    Framework::PostHome([weak = WeakFrom(this)] {
      if (const auto self = weak.lock()) self->GetFocus();
    });
  } else if (name == u"submit") {
    _lastSubmission = Clock::Current().Elapsed();
  } else if (name == u"choose") {
    _listOrigin = originOf(origin);
    Q_EMIT choicesWanted(text, _frame->mapFromScene(*_frame->LastTouch()));
    return "taken";
  } else if (!Web.InjectKOVA || !IsOwn(origin)) {
    return "!KOVA does not serve " + origin.toDisplayString() + '.';
  } else {
    return _bridge->Answer(name, text);
  }
  return {};
}

/// A page may turn to a field of its own while nobody uses it, or somebody only scrolls it: that brings no keyboard.
void WebViewModelBase::FollowKeyboard() {
  const auto board = Instance().Interaction();
  const bool hasKeyboard = _frame && _frame->Page() && _frame->Page()->hasActiveFocus();
  if (board && _isTyping && hasKeyboard)
    board->StartTextInput(SharedFrom(this));
  else if (board && Instance().InteractionState().IsTextInput)
    board->StopTextInput();
}

void WebViewModelBase::ReleaseFocus() {
  // Where the page itself has left the field, something else in it has the focus now.
  if (std::exchange(_isTyping, false)) Q_EMIT keyboardWanted(false);
}

void WebViewModelBase::Choose(const QString& list, int choice) {
  // A frame of another site that heard it could go on to choose in its place.
  Q_EMIT scriptWanted(
      QString(R"((function tell(frame) {
    frame.postMessage({kovaChoice: [%1, %2]}, %3)
    for (let i = 0; i < frame.length; ++i) tell(frame[i])
  })(window))")
          .arg(quoted(list), QString::number(choice), quoted(_listOrigin.isEmpty() ? "*" : _listOrigin)));
}

void WebViewModelBase::Trust(const QUrl& address) {
  if (const QString origin = originOf(address); !origin.isEmpty() && !_ownOrigins.contains(origin))
    _ownOrigins.append(origin);
  // A site that has moved to a secure line stays the same.
  if (address.scheme() == u"http" && address.port() < 0 && !Common::LocalSites::IsLocal(address))
    Trust(QUrl("https://" + address.host()));
}

bool WebViewModelBase::IsOwn(const QUrl& origin) const { return _ownOrigins.contains(originOf(origin)); }

bool WebViewModelBase::IsPermitted(const QUrl& origin) const {
  return Web.AllowAllPermissionRequests && IsOwn(origin) && !IsCopy();
}

QString WebViewModelBase::NameOf(const QUrl& origin) const {
  const QString name = Common::LocalSites::IsLocal(origin) ? Instance().Item()->Name().simplified() : origin.host();
  return name.isEmpty() ? Res::Get("Web.NamelessPage") : name;
}

// Where the page goes.

void WebViewModelBase::Open(const QUrl& address) {
  // The engine tells nobody when it has moved within a page on our behalf.
  const bool isWithin =
      address.hasFragment() && address.adjusted(QUrl::RemoveFragment) == _shown.adjusted(QUrl::RemoveFragment);
  if (isWithin)
    Q_EMIT scriptWanted("location.href = " + quoted(address.toString(QUrl::FullyEncoded)));
  else
    Q_EMIT navigationWanted(address, {});
}

void WebViewModelBase::OnPageReady(Common::PageFrame* frame) {
  _frame = frame;
  _isFirstNavigation = true;
  SetIsReceiving(false);  // What the former page was to fetch has gone with it.
  _trustsRedirects = false;
  _shown.clear();
  _places = {};
  disconnect(_touches);
  _touches = connect(frame, &Common::PageFrame::touched, this, [this] { _isUsed = _bridge->IsTouched = true; });
  OnCoreReady();
}

bool WebViewModelBase::OnNavigationStarting(const QUrl& address, int type, bool isMainFrame, int loadProgress) {
  const bool isLocal = Common::LocalSites::IsLocal(address);
  if (isLocal && !IsOwnFile(address)) return false;
  if (leadsToPerson(address)) return openOutside(address), false;
  if (!isMainFrame) return IsWebAddress(address) || QStringList{"data", "about", "blob"}.contains(address.scheme());
  if (address.scheme() == u"data" || address == QUrl("about:blank")) return true;  // The engine lets no page go there.
  if (!IsWebAddress(address)) return false;

  const auto how = static_cast<NavigationType>(type);
  using enum NavigationType;
  // A script of a page that has begun can redirect too, but not at 0.
  const bool isServers = how == Redirect && loadProgress == 0;
  if (_trustsRedirects && isServers) Trust(address);
  if (how != Typed && !isServers) _trustsRedirects = false;
  if (isLocal && (how == Typed || how == BackForward || how == Reload)) Common::LocalSites::Instance().Expect(address);
  const bool isFromPage = how == LinkClicked || how == FormSubmitted || (how == Redirect && !isServers);
  const bool isLater = !std::exchange(_isFirstNavigation, false) && isFromPage;
  const bool isFile = isLater && ShouldHandleNavigation(address);
  const bool opensWindow = isLater && how != FormSubmitted && NewWindowOnNavigation();  // That would lose the form.
  if ((isFile || opensWindow) && _frame && _frame->TakeTouch()) {
    isFile ? showFile(address) : OnNewWindowRequested(address);
    return false;
  }
  _requested = address;
  _retry.Stop();
  const std::optional<Milliseconds> submission = std::exchange(_lastSubmission, std::nullopt);
  const bool isSomebodys = submission && Clock::Current().Elapsed() - *submission < LongestPreparation;
  _isSending = how == FormSubmitted && !_shown.isEmpty() && (isSomebodys || (_frame && _frame->WasTouched()));
  if (how == FormSubmitted && !_isSending) {
    const QUrl former = std::exchange(_ownForm, address.adjusted(QUrl::RemoveQuery));  // It may ask for the time since.
    _renewsItself = former == _ownForm;
  } else if (how != FormSubmitted && !isServers) {
    _ownForm.clear();
  }
  if (!Instance().IsLastTouched()) {  // People have gone on, and its next page may turn to a field.
    _isTyping = false;
    Q_EMIT keyboardWanted(false);
  }
  SetFailure({});
  SetIsLoading(true);
  SetCanGoBack(_shown.isEmpty() && !_before.isEmpty());
  // The engine waits for ever. Whoever may have asked for that page is patient, but may also have left.
  _silence.Start(_isSending || (_frame && _frame->WasTouched()) ? LongestPatience : LongestSilence, [this] {
    if (!IsLoading()) return;
    OnNavigationFailed("-118 net::ERR_CONNECTION_TIMED_OUT", false);
    if (Failure().isEmpty() && _frame) QMetaObject::invokeMethod(_frame->Page(), "stop");
  });
  return true;
}

void WebViewModelBase::OnNewWindow(const QUrl& address) {
  // One for each touch, or a page could flood the board.
  if (leadsToPerson(address)) return openOutside(address);
  if (IsCopy() || !_frame || !_frame->TakeTouch() || !IsWebAddress(address)) return;
  if (Common::LocalSites::IsLocal(address) && !(IsOwnFile(address) && IsOwn(_shown))) return;
  ShouldHandleNavigation(address) ? showFile(address) : OnNewWindowRequested(address);
}

void WebViewModelBase::OnNewWindowRequested(const QUrl& address) {
  Safe::Forget("OpenNativeUrl", Session()->OpenNativeUrl(address.toString(QUrl::FullyEncoded)));
}

void WebViewModelBase::OnNavigationCompleted(const QUrl& address, const QString& title, bool canGoBack,
                                             QAbstractItemModel* behind) {
  _trustsRedirects = false;
  _isServerAway = false;
  SetIsLoading(false);
  SetFailure({});
  showView(address, title, canGoBack, _places.OnLoaded(_requested, address, addressesOf(*behind)));
}

void WebViewModelBase::OnMovedWithin(const QUrl& address, const QString& title, bool canGoBack,
                                     QAbstractItemModel* behind) {
  showView(address, title, canGoBack, _places.OnMoved(address, addressesOf(*behind)));
}

void WebViewModelBase::showView(const QUrl& address, const QString& title, bool canGoBack,
                                const std::optional<QUrl>& place) {
  _shown = address;
  offerWayBack(canGoBack);
  ShowTitle(title);
  if (!place) return;
  Remember(DocumentTitleKey, nameIn(title));
  OnPageShown(*place);
}

/// The engine calls a page without a title by its address, and that of a file means nothing to anybody.
QString WebViewModelBase::nameIn(const QString& title) const {
  return !Web.LocalStreamDomain.isEmpty() && title.contains(Web.LocalStreamDomain) ? QString() : title;
}

void WebViewModelBase::ShowTitle(const QString& document) {
  SetTitle(Instance().Metadata().GetValue("web.title", nameIn(document)));
}

void WebViewModelBase::OnNavigationFailed(const QString& reason, bool canGoBack) {
  ClassLogger().Warn("navigation failed " + reason);
  // Below 0 no answer has come, and above it is the answer's status. At 0 the page's process has ended.
  const int code = reason.section(u' ', 0, 0).toInt();
  const bool isGone = IsFile(_requested) && code == 404;
  const bool isForm = _isSending && code != 0;
  if (isForm) forgetFormLater();
  if (isForm && code < 0) {  // It is still there.
    Q_EMIT scriptWanted("dispatchEvent(new Event('kovaNotSent'))");
    return told(Res::Get("Web.FormNotSent"));
  }
  _canReturn = canGoBack && (isGone || isForm);
  if (_canReturn)
    return Fail(isGone ? Res::Format("Web.File.Missing", _requested.fileName()) : Res::Get("Web.FormNotSent"),
                Res::Get("Web.TapToGoBack"));
  _failed = _requested;
  Fail(Res::Format("Web.CannotBeShown", Instance().Item()->Name()),
       Res::Format("Web.TapToLoadAgain", isGone ? Res::Get("Item.FileIsGone") : explain(reason)));
  if (code != 0) {
    if (!_shown.isEmpty() && _shown != _requested) _before = _shown;
    offerWayBack(false);
  }
  tryAgainLater(code != 0);
}

/// A kiosk's visitor may have left after sending it, and the next one would read it. A page that also renews itself by
/// it, as a dashboard that was touched just before, would stand still. While somebody uses the page, it stays.
void WebViewModelBase::forgetFormLater() {
  const bool isRenewal = _renewsItself && _requested.adjusted(QUrl::RemoveQuery) == _ownForm;
  if (!isRenewal && !Resolve<ISettings>()->Get(Settings::Kiosk)) return;
  _retry.Start(LongestSilence, [this] {
    if (_frame && _frame->WasUsed(LongestSilence)) return forgetFormLater();
    _canReturn = false;
    LoadAgain();
  });
}

/// Nobody may be there to tap. One that has only been opened, and never came, waits for whoever did so.
void WebViewModelBase::tryAgainLater(bool isServers) {
  const auto& from = Instance().ShowSource();
  const bool isRestored = from && from->Source == Sdk::InitialStateSource::Session;
  if (IsCopy() || !(hasShownPage() || isRestored || IsBackground())) return;
  // A page that ends again and again, as for lack of memory, gets longer and longer rests.
  const Milliseconds now = Clock::Current().Elapsed();
  const bool endsAgain = !isServers && now - _lastFailure < 3 * _rest;
  _rest = endsAgain ? std::min(2 * _rest, LongestRest) : ShortestRest;
  _lastFailure = now;
  const bool isFirst = isServers && !std::exchange(_isServerAway, true);
  _retry.Start(isFirst ? Blink : _rest, [this] {
    if (!Failure().isEmpty()) LoadAgain();
  });
}

void WebViewModelBase::Fail(const QString& what, const QString& advice) {
  SetIsLoading(false);
  SetFailureAdvice(advice);
  SetFailure(what);
}

void WebViewModelBase::LoadAgain() {
  SetFailure({});
  SetIsLoading(true);
  if (std::exchange(_canReturn, false))
    Q_EMIT backWanted();
  else
    Q_EMIT restartWanted();
}

// What leaves the page, and the user's files.

void WebViewModelBase::openOutside(const QUrl& address) {
  const bool isAllowed = !IsCopy() && !Resolve<ISettings>()->Get(Settings::Workspace::Ui::DisableOpenExternal);
  if (isAllowed && _frame && _frame->TakeTouch()) WebViewModelBase::OnNewWindowRequested(address);
}

void WebViewModelBase::OnFilesWanted(QObject* request) {
  const auto kept = KeepRequest(request);
  const bool isVisitors = Resolve<ISettings>()->Get(Settings::Kiosk);  // They would reach the computer's files.
  // The engine lets a page ask any number of times for one touch, and each question holds up the whole board.
  const bool wasTouched = _frame && _frame->TakeTouch(LongestPreparation);
  if (IsCopy() || isVisitors || !wasTouched)
    QMetaObject::invokeMethod(request, "dialogReject");
  else
    Safe::Forget("OnFilesWanted", ChooseFilesAsync(kept));
}

void WebViewModelBase::OnDownload(QObject* download, bool isFirst) {
  const bool wasTouched = _frame && _frame->TakeTouch(LongestPreparation);
  const bool isAll = isFirst && !hasShownPage();  // Somebody has opened a link to a file.
  if (!IsCopy() && (wasTouched || isAll)) Safe::Forget("OnDownload", receiveAsync(KeepRequest(download), {}, isAll));
}

void WebViewModelBase::showFile(const QUrl& link) {
  const auto known = Session()->ImportFileUrl(link);
  const bool isArriving = known && known->State() == Core::ItemState::Loading;
  if (isArriving || (IsReceiving() && link == _awaited)) return;  // Another tap.
  if (known && known->Resource()) return void(Session()->ShowItem(known, ShowSource()));
  _awaited = link;
  SetIsReceiving(true);
  Q_EMIT fileWanted(link);
}

void WebViewModelBase::OnFile(const QUrl& link, QObject* download) {
  if (download) return Safe::Forget("OnFile", receiveAsync(KeepRequest(download), link, false));
  SetIsReceiving(false);
  Open(link);
}

/// Where a link has promised a file and its server sends a page, the user is led there.
Task<> WebViewModelBase::receiveAsync(std::shared_ptr<QObject> download, QUrl link, bool isAll) {
  const auto self = SharedFrom(this);
  const auto tell = [&](const QString& text) { isAll ? Fail(text, {}) : told(text); };
  const std::optional<QString> name = link.isEmpty() ? NameOnBoard(*download) : link.fileName();
  if (!name) co_return tell(Res::Format("Web.File.Unknown", download->property("suggestedFileName").toString()));
  SetIsReceiving(true);
  const Subscription end([this] { SetIsReceiving(false); });
  const Task<std::shared_ptr<ByteStream>> receiving = DownloadAsync(download, _closing.get_token());
  const std::exception_ptr failure = co_await FailureOf(receiving);
  ThrowIfStopped(_closing.get_token());
  const auto content = failure ? nullptr : receiving.Result();
  if (!link.isEmpty() && co_await IsPageAsync(download, content)) co_return Open(link);
  if (failure) co_return tell(Res::Format("Web.File.Failed", *name, MessageOf(failure)));
  Session()->ImportStream(content, *name, ShowSource(), link);
  if (isAll) Instance().RequestClose();
}

void WebViewModelBase::Remember(const QString& key, const Json& value) {
  if (_isUsed)
    Instance().Data().ChangeValue(key, value);
  else
    Instance().Data().AddInitialValue(key, value);
}

ItemInstanceShowSource WebViewModelBase::ShowSource() const {
  if (!_frame || !_frame->window()) return {};
  const auto touch = _frame->LastTouch();
  return touch ? ItemInstanceShowSource::FromPoint(*touch, _frame->window()->size()) : ShowSourceOf(_frame);
}

void WebViewModelBase::offerWayBack(bool hasHistory) {
  _hasHistory = hasHistory;
  SetCanGoBack(hasHistory || !_before.isEmpty());
}

RelayCommand* WebViewModelBase::GoBackCommand() {
  const auto goBack = [this] { _hasHistory ? backWanted() : navigationWanted(std::exchange(_before, {}), {}); };
  return GetCheckCommand("Back", goBack, {.CanExecute = [this] { return CanGoBack(); }});
}

// Using the page, or moving its item.

void WebViewModelBase::ensureActions() {
  const auto location = Instance().Metadata().TryGetValue<ActionLocation>("actions.manipulation.location");
  const bool isShortcut = location == ActionLocation::Shortcut;
  _manipulation = Instance().EnsureAction("manipulation", [&](MenuAction& action) {
    action.FollowsMetadata = false;
    action.DefaultLocation = ActionLocation::Shortcut;
    action.SetIsToggle(true);
    action.IsActiveOverride = [&metadata = Instance().Metadata()] {
      return metadata.GetValue("web.manipulationMode", ManipulationMode::Toggle) == ManipulationMode::Toggle;
    };
    action.OnAction([this, isShortcut] {
      const bool starts = !IsManipulating();
      if (starts && !isShortcut) return;
      ClassLogger().UIAction(starts ? "Manipulation.Start" : "Manipulation.Stop", DetailsOf(Instance()));
      starts ? Instance().Data().SetValue(ManipulatingKey, true) : Instance().Data().Remove(ManipulatingKey);
    });
  });
  EnsureAboutAction(Instance(), "web.showBrowserInfo", Res::Get("WebView.Menu.BrowserInfo"),
                    [this] { Q_EMIT browserInfoWanted(); });
}

void WebViewModelBase::followManipulation() {
  const bool isManipulating = Instance().Data().HasValue(ManipulatingKey);
  const bool isNews = SetIsManipulating(isManipulating);
  if (_manipulation) {
    const bool isShortcut = !CanStartManipulation() && !isManipulating;
    _manipulation->SetIsChecked(isManipulating);
    _manipulation->SetIcon(isManipulating ? Glyphs::StopInteracting : isShortcut ? Glyphs::InteractWithPage : "");
    _manipulation->SetIsVisible(isManipulating || isShortcut);
  }
  RaisePropertiesChanged(&WebViewModelBase::canStartManipulationChanged, &WebViewModelBase::activityBrushChanged);
  if (isNews && !IsToggleMode())
    Q_EMIT scriptWanted(
        QString("document.documentElement.style.touchAction = '%1';").arg(isManipulating ? "" : "none"));
}

bool WebViewModelBase::CanStartManipulation() const {
  const auto location = Instance().Metadata().TryGetValue<ActionLocation>("actions.manipulation.location");
  return location != ActionLocation::Shortcut && !IsManipulating();
}

QColor WebViewModelBase::ActivityBrush() const {
  if (!IsToggleMode() && !ShowChrome()) return Qt::transparent;
  return IsManipulating() ? Theme().BaseColor : Theme().DarkColor;
}

RelayCommand* WebViewModelBase::StartManipCommand() {
  return GetCheckCommand("Manipulation.Start", [this] { Instance().Data().SetValue(ManipulatingKey, true); });
}

// Its pages, each with its own ink.

void WebViewModelBase::followPages() {
  MetadataContainer& data = Instance().Data();
  _pages = data.GetValue<QStringList>(PagesKey);
  const QString current = data.GetValue<QString>(CurrentPageKey);
  if (IsCopy()) {
    // It shows one of the pages, whichever the instance is at.
    if (current != Instance().CurrentPageId() && _pages.contains(Instance().CurrentPageId()))
      data.AddInitialValue(CurrentPageKey, Instance().CurrentPageId());
  } else if (!current.isEmpty() && current != Instance().CurrentPageId()) {
    Instance().ChangeCurrentPage(current);
  }

  if (Web.LocalPdfExport && !_pages.isEmpty() && !_turning) {
    _turning = MakeShared<Slides::SlideshowCommands>(PreviousCommand(), NextCommand());
    _turning->SetInstance(SharedInstance());
    SetPageCommands(_turning.get());
  }
  PreviousCommand()->RaiseCanExecuteChanged();
  NextCommand()->RaiseCanExecuteChanged();
}

int WebViewModelBase::pageIndex() const {
  return std::max(0, static_cast<int>(_pages.indexOf(Instance().CurrentPageId())));
}

bool WebViewModelBase::canTurn(int step) const {
  const int target = pageIndex() + step;
  return Web.LocalPdfExport && target >= 0 && target < _pages.size();
}

void WebViewModelBase::turn(int step) {
  if (canTurn(step)) _bridge->SetCurrentPage(_pages[pageIndex() + step]);
}

RelayCommand* WebViewModelBase::PreviousCommand() {
  return GetCheckCommand("Previous", [this] { turn(-1); }, {.CanExecute = [this] { return canTurn(-1); }});
}
RelayCommand* WebViewModelBase::NextCommand() {
  return GetCheckCommand("Next", [this] { turn(1); }, {.CanExecute = [this] { return canTurn(1); }});
}

void WebViewModelBase::HideOnRender(QQuickItem* element, bool alsoWhileMoving) {
  Sdk::VisualBehaviors behavior = VisualBehavior::HideOnRender;
  if (alsoWhileMoving) behavior |= VisualBehavior::HideOnManipulationOrAnimation;
  Instance().SetVisualBehavior(element, behavior);
}

}  // namespace Ivra::BasePlugin
