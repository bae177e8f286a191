/*
 * Plays a wireless display transmitter against the Miracast service and checks what its item on
 * the board shows. The service gets its sessions from a fake receiver, which records each one as a
 * line; a test raises events on the line as the transmitter and taps on the board as the user.
 * Answers travel back through the session and can be read as flags on the same line. A receiver
 * has to be set up before Start(), and a transmitter can connect only after it, once a session is
 * open.
 */
#include <gmock/gmock.h>

#include "Ivra.BasePlugin/Miracast/MiracastPlugin.h"
#include "Ivra.BasePlugin/Miracast/MiracastService.h"
#include "Ivra.BasePlugin/Miracast/MiracastViewModel.h"
#include "Ivra.Framework/Services/Res.h"
#include "Support/Board/ServedBoard.h"

namespace Ivra::BasePlugin {
namespace {

using namespace Testing;
using Platform::ICastSession;

class FakeReceiver final : public Platform::IScreenCastReceiver {
 public:
  // Shared between the session and the test: the service owns the session and may destroy it,
  // while the test can still read here how it ended.
  struct Line {
    ICastSession::Events Events;
    bool IsAccepted = false, IsMuted = false, IsClosed = false;
  };

  // Registered under its interface, so that the service resolves the fake in place of a real
  // receiver.
  static std::shared_ptr<FakeReceiver> Install() {
    const auto receiver = std::make_shared<FakeReceiver>();
    Ioc::Instance().RegisterInstance<IScreenCastReceiver>(receiver);
    return receiver;
  }

  bool Available = true;
  int MaxConnections = 2;
  std::vector<std::shared_ptr<Line>> Lines;

  /// A transmitter asks at the newest session.
  std::shared_ptr<Line> Connect(const QString& name) const {
    // Needs at least one session, since back() on an empty vector is undefined. The id comes from
    // the name, so connecting "Laptop" twice means the same transmitter returning, with the id
    // "mac-Laptop".
    const auto line = Lines.back();
    line->Events.ConnectionCreated({name, "mac-" + name});
    return line;
  }
  // Counts sessions that listen as well as those that are accepted; only closing takes one away.
  qsizetype OpenLines() const { return std::ranges::count(Lines, false, &Line::IsClosed); }

  bool IsAvailable() const override { return Available; }
  Status GetStatus() const override { return {.MaxConnections = MaxConnections}; }
  std::optional<QString> ApplySettings(const QString&, const QString&) override { return {}; }
  std::unique_ptr<ICastSession> CreateSession() override {
    struct Session : ICastSession {
      std::shared_ptr<Line> Own = std::make_shared<Line>();
      std::optional<QString> Start(Events events) override {
        Own->Events = std::move(events);
        return {};
      }
      void Accept() override { Own->IsAccepted = true; }
      void SetMuted(bool isMuted) override { Own->IsMuted = isMuted; }
      void Close() override { Own->IsClosed = true; }
    };
    auto session = std::make_unique<Session>();
    // Recorded before the session is handed over, so the newest one is at the back, where
    // Connect() looks.
    Lines.push_back(session->Own);
    return session;
  }
};

struct Miracast : testing::Test {
  // Called by each test and not by a constructor, because some change the receiver first and the
  // service has to meet it in that state.
  void Start() {
    Ioc::RegisterDefault<MiracastService>();
    Board.Project.Register<MiracastPlugin>();
    Service().Initialize();
    Board.Get();
  }
  static MiracastService& Service() { return *Resolve<MiracastService>(); }

  /// The one item on the board.
  MiracastViewModel& Shown() {
    // Fails the test if there is more than one item, so each call also checks that no second item
    // was opened. The view appears with a delay and is waited for.
    const auto instances = Board.Project->AllWorkspaceInstances();
    EXPECT_EQ(std::ssize(instances), 1);
    Instance = instances.at(0);
    WaitUntil([&] { return Instance->ExtensionView() != nullptr; });
    Board.Rest();
    return dynamic_cast<MiracastViewModel&>(*Instance->ExtensionView());
  }

  // Declared before the board, so the fake is registered by the time the board is built.
  std::shared_ptr<FakeReceiver> Receiver = FakeReceiver::Install();
  ServedBoard Board;
  std::shared_ptr<IWorkspaceItemInstance> Instance;
};

TEST_F(Miracast, AScreenShowsOnceItIsAcceptedUntilItsItemCloses) {
  Start();
  Service().ShowOpenSession();
  Shown();
  // Asking again must lead to the item that is already there; the next Shown() would notice a
  // second one.
  Service().ShowOpenSession();
  const auto line = Receiver->Connect("Laptop");
  auto& screen = Shown();
  Board.Hands.SavePicture("cast-asking");
  EXPECT_FALSE(line->IsAccepted);
  Board.Hands.Tap("Accept");
  EXPECT_TRUE(line->IsAccepted);
  // One line carries the accepted screen and the other listens for the next transmitter, which the
  // limit of two connections allows.
  EXPECT_EQ(Receiver->OpenLines(), 2);

  line->Events.StreamStarted();
  line->Events.Frames(QImage(40, 20, QImage::Format_RGB32));
  WaitUntil([&] { return !screen.Frames()->Newest().isNull(); });
  // The item takes its shape from the frame: 40 / 20 = 2.
  EXPECT_EQ(Instance->AspectRatio(), 2);
  EXPECT_EQ(screen.StatusMessage(), "");
  screen.Bar()->ToggleMute();
  EXPECT_TRUE(line->IsMuted);

  Instance->RequestClose();
  Board.Rest();
  WaitUntil([&] { return line->IsClosed; });
}

TEST_F(Miracast, ARejectedTransmitterMayAskAgain) {
  Receiver->MaxConnections = 1;
  Start();
  const auto first = Receiver->Connect("Laptop");
  auto& screen = Shown();
  Board.Hands.Tap("Reject");
  EXPECT_TRUE(first->IsClosed && !first->IsAccepted);
  EXPECT_EQ(screen.StatusMessage(), "“Laptop” is not connected.");

  // Works only because the service has opened a new session after the rejection; otherwise the
  // newest line would be the closed one.
  const auto again = Receiver->Connect("Laptop");
  Shown().Accept();
  // With a limit of one, accepting uses up the only connection and no further session listens.
  EXPECT_EQ(Receiver->OpenLines(), 1);
  again->Events.StreamFailed("No decoder");
  EXPECT_EQ(screen.StatusMessage(), "No decoder");
}

TEST_F(Miracast, ATransmitterReturnsToItsItemInAReopenedProject) {
  Start();
  const auto line = Receiver->Connect("Laptop");
  Shown().Accept();
  // The item survives in the saved project, but its connection does not. When the same transmitter
  // asks again, it has to reach this item, as Shown() accepts no second one.
  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  EXPECT_TRUE(line->IsClosed);
  EXPECT_EQ(Shown().StatusMessage(), "“Laptop” is not connected.");

  Receiver->Connect("Laptop");
  EXPECT_TRUE(Shown().IsConnecting());
}

TEST_F(Miracast, ListensAgainTwoSecondsAfterASuspension) {
  Start();
  Service().OnSuspending();
  Service().OnResuming();
  // The board's clock moves only by hand, so the delay can be checked to the millisecond: nothing
  // is open at 1999, and one line is at 2000.
  Board.Clock.Advance(1999ms);
  EXPECT_EQ(Receiver->OpenLines(), 0);
  Board.Clock.Advance(1ms);
  EXPECT_EQ(Receiver->OpenLines(), 1);
}

TEST_F(Miracast, WithoutAReceiverItsItemSaysSo) {
  Receiver->Available = false;
  Start();
  EXPECT_FALSE(Service().IsInitialized());
  // The service stays uninitialized, yet the request still has to put an item on the board, so
  // that the user learns the reason.
  Service().ShowOpenSession();
  EXPECT_EQ(Shown().StatusMessage(), Res::Get("Miracast.Status.Unavailable"));
}

}  // namespace
}  // namespace Ivra::BasePlugin
