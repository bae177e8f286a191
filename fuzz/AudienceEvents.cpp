// What a phone in the audience sends through the hub, while every kind of activity listens. Each line is an event's
// name and its content.
#include <QScopeGuard>

#include "Application.h"
#include "Ivra.ActivitiesPlugin/Notes/NotesActivity.h"
#include "Ivra.ActivitiesPlugin/Presenter/PresentersActivity.h"
#include "Ivra.ActivitiesPlugin/UploadFiles/UploadFilesActivity.h"
#include "Ivra.ActivitiesPlugin/Votes/VotesActivity.h"
#include "Ivra.BasePlugin/Web/CookieService.h"
#include "Ivra.BasePlugin/Web/HtmlPluginBase.h"
#include "Ivra.Core.Activities/ActivitiesService.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Sdk/Services/IRenderService.h"
#include "Support/Audience/AudiencePlugin.h"
#include "Support/Audience/Phone.h"
#include "Support/ManualClock.h"
#include "Support/Project/ServedProject.h"

using namespace Ivra;
using namespace Ivra::ActivitiesPlugin;
using namespace Ivra::Testing;
using Core::Activities::ActivitiesService;

namespace {

// Answers requests for pictures at once, without drawing a page: a tiny image for a page, and a
// null image for the workspace.
struct Painter final : IRenderService {
  Task<QImage> RenderPageAsync(std::shared_ptr<IItemInstancePage>, Sdk::PageRendering) override {
    co_return QImage(4, 3, QImage::Format_RGB32);
  }
  Task<QImage> RenderCurrentWorkspaceViewAsync(WorkspaceItemInstances, std::optional<int>, bool) override {
    co_return QImage();
  }
};

// The services are registered once, in the constructor, while Begin can be called again for a
// fresh session. After it, Hear sends any number of events, and Digest waits until they have had
// their effect.
class Meeting {
 public:
  Meeting() {
    // One object is registered under both interfaces, so whoever asks for either finds the same
    // session.
    const auto activities = std::make_shared<ActivitiesService>(Resolve<Framework::HttpClientService>());
    activities->RegisterPlugin(std::make_shared<AudiencePlugin>(_hub.Address()));
    Ioc::Instance().RegisterInstance<Sdk::IActivitiesService>(activities);
    Ioc::Instance().RegisterInstance<Sdk::ICoreActivitiesService>(activities);
    Ioc::Instance().RegisterInstance<IRenderService>(std::make_shared<Painter>());
    Ioc::RegisterDefault<BasePlugin::CookieService>();
    _project.Register<BasePlugin::WebPlugin>();
    _project.Write("page.html");
  }

  /// The one before ends, and all that was said in it is forgotten.
  void Begin() {
    _project.Open();
    _session = Resolve<Sdk::IActivitiesService>()->Session();
    WaitFor(_session->Start());
    _ada = std::make_unique<Phone>(_hub, "Ada");
    WaitFor(_ada->JoinAsync());
    // The phone has joined, but the board learns of it by a message of its own. The first user is
    // needed below, so the list must not be empty.
    WaitUntil([&] { return !_session->Users().IsEmpty(); });

    const auto page = _project.Show("page.html");
    // With three pages, the presenter has somewhere to turn to.
    page->Data().SetValue("pageCount", 3);
    const auto presenters = _session->GetOrCreateActivity<PresentersActivity>("presenter", true, false);
    WaitFor(presenters->StartPresenterAsync(_session->Users()[0], page));
    // Votes for "yes" and "no" can meet a real choice, others an unknown one.
    const auto votes = MakeShared<VotesActivity>(_session, "votes");
    votes->Initialize({{{.ChoiceId = "yes"}, {.ChoiceId = "no"}}});
    // The new list replaces the listeners of the session before.
    _listeners = {votes, MakeShared<NotesActivity>(_session, "notes"),
                  MakeShared<UploadFilesActivity>(_session, "files")};
    for (const auto& activity : _listeners) activity->MapEvents();
  }

  // The hub's own events carry the content as JSON, or null if it cannot be parsed. For others it
  // is pasted unchecked into a text: the content 1 gives {"userId": "Ada", "data": 1}. Broken
  // content therefore leaves a broken text, which the listeners must bear.
  void Hear(const QString& event, const QString& content) {
    // Empty lines, and those that begin with a space, name no event.
    if (event.isEmpty()) return;
    const bool isOfTheHub = event.startsWith(u"session", Qt::CaseInsensitive);  // It says who comes and goes.
    _hub.SendToBoard(event, {isOfTheHub ? Framework::TryParseJson(QStringView(content)).value_or(Json())
                                        : Json("{\"userId\": \"Ada\", \"data\": " + content + '}')});
  }
  // The ping is sent after the events, so once it is heard, they have come through too. An
  // exception that ended the session would make all later input meaningless, so it stops the run.
  void Digest() {
    _hub.PingAll();
    WaitUntil([&] { return _hub.IsPingHeard(); });
    Settle();
    if (const auto& failure = _session->LastActivityException())
      qFatal("A phone has ended the session: %s", qPrintable(MessageOf(failure->Exception)));
  }

 private:
  const ManualClock _clock;  // However slow the machine, nobody falls silent.
  // Members are destroyed from the last to the first: the listeners, the phone and the session go
  // before the hub that they talk to.
  AudienceService _hub;
  ServedProject _project;
  std::shared_ptr<Sdk::IActivitySession> _session;
  std::unique_ptr<Phone> _ada;
  std::vector<std::shared_ptr<Sdk::ActivityBase>> _listeners;
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  static Meeting& meeting = *new Meeting;
  static int count = 0;
  // Runs 0, 1000, 2000 and so on start anew, as a session takes long to set up. Between them the
  // inputs share one session, so a failure may depend on up to 999 earlier ones.
  if (count++ % 1000 == 0) meeting.Begin();
  // Before Qt ends its network library, which a request may still use.
  static const auto end = qScopeGuard([] {
    delete &meeting;
    Ioc::Instance().Clear();
  });
  // The first space parts name from content, and later spaces stay: "vote a b" is the event "vote"
  // with the content "a b".
  for (const QString& line : QString::fromUtf8(Fuzz::BytesOf(data, size)).split(u'\n'))
    meeting.Hear(line.section(u' ', 0, 0), line.section(u' ', 1));
  meeting.Digest();
  return 0;
}
