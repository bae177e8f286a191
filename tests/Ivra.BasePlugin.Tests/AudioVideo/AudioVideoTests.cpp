#include <gtest/gtest.h>

#include <QOffscreenSurface>
#include <QOpenGLContext>

#include "Ivra.BasePlugin/AudioVideo/AudioVideoViewModel.h"
#include "Ivra.BasePlugin/Music/MusicPlugin.h"
#include "Ivra.BasePlugin/Video/VideoFolderPlugin.h"
#include "Ivra.BasePlugin/Video/VideoPlugin.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Platform/OpenGLTurn.h"
#include "Ivra.UI/Controls/Board/BoardItem.h"
#include "Support/Board/ServedBoard.h"
#include "Support/Clips.h"
#include "Support/FakeDesktop.h"
#include "Support/Memory.h"
#include "Support/Printing.h"
#include "Support/SoundServer.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;
using Media::PlayerState;

/// The real player on real clips, which play in real time.
struct Films : testing::Test {
  static constexpr auto Waiting = R"({"video": {"autoplay": false}})";

  Films() {
    Board.Project.Register<VideoPlugin>();
    Board.Project.Register<MusicPlugin>();
    Board.Project.Register<VideoFolderPlugin>();
  }

  void Show(const QString& path, QSizeF size = {640, 360}, JsonObject data = {}) {
    Film = &Board.Show(path, {{640, 400}, size}, std::move(data)).Instance();
  }
  void WaitForState(PlayerState state) {
    WaitUntil([&] { return Film->Data().GetValue(Media::PlayerStateKey, PlayerState::None) == state; });
  }
  void WaitForColor(const std::string& color, QPoint at = {640, 300}) {
    WaitUntil([&] { return ColorName(Board.Hands.Picture().pixelColor(at)) == color; });
  }
  void Invoke(const QString& key) {
    for (const auto& action : Film->MenuActions())
      if (action->Key() == key) return action->Invoke();
    FAIL() << "The menu lacks an action.";
  }
  void SeekTo(double share) {
    const QQuickItem& slider = *Board.Hands.Find("Position");
    Board.Hands.Tap(slider.mapToScene({slider.width() * share, slider.height() / 2}));
  }
  std::string RenderedColor() {
    const auto frame = WaitFor(VideoPlugin().RenderAsync(InstancePage::CurrentOf(Film->Instance()), {}));
    return ColorName(WaitFor(frame->GetSoftwareBitmapAsync()).pixelColor(9, 9));
  }
  static std::shared_ptr<AudioVideoViewModel> ViewOf(const std::shared_ptr<IWorkspaceItemInstance>& instance) {
    return std::dynamic_pointer_cast<AudioVideoViewModel>(
        WorkspaceItemInstance::From(instance)->GetOrCreateExtensionView());
  }

  ServedBoard Board;
  IWorkspaceItemInstance* Film = nullptr;
};

TEST_F(Films, PlayToTheirEndAndAgain) {
  Board.Project.Write("light.mp4", TrafficLight());
  Board.Project.Write("light_meta.json", Waiting);
  Show("light.mp4", {640, 360}, {{"video", JsonObject{{"playerState", "Playing"}}}});
  WaitForColor("red");
  EXPECT_FALSE(ViewOf(Film->Root())->IsPlaying()) << "started by what was stored";

  const auto screenSaver = Resolve<FakeScreenSaver>();
  EXPECT_FALSE(screenSaver->IsSuspended());
  Invoke("playPause");
  EXPECT_TRUE(screenSaver->IsSuspended());
  WaitForState(PlayerState::Ended);
  EXPECT_FALSE(screenSaver->IsSuspended());
  WaitForColor("blue");
  EXPECT_EQ(RenderedColor(), "blue");

  Invoke("playPause");
  Invoke("playPause");
  WaitForColor("red");
  EXPECT_EQ(RenderedColor(), "red");

  const auto stored = Film->Instance();
  Board.Project->RemoveFromWorkspace(WorkspaceItemInstance::From(Film->Root()));
  EXPECT_FALSE(stored->Data().HasValue(Media::PlayerStateKey));
}

TEST_F(Films, BlendAllTheirPixelsWhereTheyAreShownSmaller) {
  const char* everyThirdColumnIsBlack =
      "-f lavfi -i color=s=1920x1080:r=5:d=0.2,geq=lum='if(mod(X,3),255,0)':cb=128:cr=128";
  Board.Project.Write("film.mp4", MakeClip("mp4", everyThirdColumnIsBlack));
  Board.Project.Write("film_meta.json", Waiting);
  Show("film.mp4");
  WaitUntil([this] {
    const QImage frame = ViewOf(Film->Root())->Control()->Frames()->Newest();
    return frame.width() == 640 && std::abs(frame.pixelColor(320, 180).lightness() - 170) < 20;
  });
}

TEST_F(Films, FromACamcorderHaveNoCombTeeth) {
  const char* everySecondLineHasMoved =
      "-f lavfi -i color=s=640x360:r=25:d=1,geq=lum='if(mod(Y+N,2),255,0)':cb=128:cr=128,setfield=tff "
      "-c:v mpeg2video -flags +ildct+ilme -q:v 2";
  Board.Project.Write("film.mpg", MakeClip("mpg", everySecondLineHasMoved));
  Board.Project.Write("film_meta.json", Waiting);
  Show("film.mpg");
  WaitUntil([this] {
    const QImage frame = ViewOf(Film->Root())->Control()->Frames()->Newest();
    const auto lightness = [&](int y) { return frame.pixelColor(320, y).lightness(); };
    return frame.size() == QSize(640, 360) && std::abs(lightness(180) - lightness(181)) < 40;
  });
}

TEST_F(Films, KeepNoFrameThatHasPassed) {
  Board.Project.Write("film.mp4", MakeClip("mp4", "-f lavfi -i testsrc2=s=1280x720:r=30:d=1 -preset ultrafast"));
  Board.Project.Write("film_meta.json", R"({"video": {"loop": true}})");
  Show("film.mp4", {1280, 720});
  int frames = 0;
  const Subscription counting = ViewOf(Film->Root())->Control()->Frames()->NewestChanged.Subscribe([&] { ++frames; });
  WaitUntil([&] { return frames > 10; });
  const double before = MegabytesInUse();
  WaitUntil([&] { return frames > 100; });
  EXPECT_LE(MegabytesInUse() - before, 30);  // They would be 330.
}

TEST_F(Films, GoOnWithoutTheirSoundServerAndAreHeardAgainOnceItIsBack) {
  SoundServer speakers;
  Board.Project.Write("film.mp4", MakeClip("mp4", "-filter_complex testsrc2=r=30:d=0.4;sine=d=0.4"));
  Board.Project.Write("film_meta.json", R"({"video": {"loop": true}})");
  Show("film.mp4");
  int frames = 0;
  const Subscription counting = ViewOf(Film->Root())->Control()->Frames()->NewestChanged.Subscribe([&] { ++frames; });
  for (int end = 0; end < 4; ++end) {
    WaitUntil([] { return !SoundServer::Run("pactl", {"list", "short", "sink-inputs"}).isEmpty(); });
    speakers.Kill();  // Often just before the film begins anew, which used to stop it.
    frames = 0;
    WaitUntil([&] { return frames > 30; });
    speakers.Start();
  }
}

TEST_F(Films, GoOnWhileAnotherWaitsToCloseForASoundServerThatIsSilent) {
  QOffscreenSurface surface;
  surface.create();
  QOpenGLContext context;
  ASSERT_TRUE(context.create() && context.makeCurrent(&surface));
  Platform::OpenGLTurn::LookAtDriver();

  SoundServer speakers;
  Board.Project.Write("loud.mp4", MakeClip("mp4", "-filter_complex testsrc2=r=30:d=1;sine=d=1"));
  Board.Project.Write("quiet.mp4", MakeClip("mp4", "-filter_complex testsrc2=r=30:d=1"));
  for (const char* settings : {"loud_meta.json", "quiet_meta.json"})
    Board.Project.Write(settings, R"({"video": {"loop": true}})");
  const auto watch = [this] {
    int frames = 0;
    const Subscription counting = ViewOf(Film->Root())->Control()->Frames()->NewestChanged.Subscribe([&] { ++frames; });
    WaitUntil([&] { return frames > 60; });
  };
  Show("loud.mp4");
  const auto loud = WorkspaceItemInstance::From(Film->Root());
  Show("quiet.mp4");
  watch();
  speakers.FallSilent();
  watch();  // Until the loud film begins anew, and waits for its sound.
  Board.Project->RemoveFromWorkspace(loud);
  watch();
}

TEST_F(Films, PlayAndPauseWithoutAChangeOfTheProject) {
  Board.Project.Write("light.mp4", TrafficLight());
  Board.Project.Write("light_meta.json", Waiting);
  Show("light.mp4");
  WaitForColor("red");
  WaitUntil([this] { return !ViewOf(Film->Root())->Control()->Playback().IsOpening(); });
  Board.Project->MarkUnmodified();
  for (const PlayerState state : {PlayerState::Playing, PlayerState::Paused}) {
    Invoke("playPause");
    WaitForState(state);
  }
  EXPECT_FALSE(Board.Project->ModifiedSinceLastSave());
}

TEST_F(Films, SayThatTheyPauseWherePeopleCanReadIt) {
  Board.Project.Write("light.mp4", TrafficLight());
  Board.Project.Write("light_meta.json", R"({"video": {"timestamps": {"pauseat": "00:01"}}})");
  Film = &Board.Show("light.mp4", {{1180, 700}, {640, 360}}).Instance();
  const QQuickItem* hint = nullptr;
  WaitUntil([&] {
    Board.Clock.Advance(20ms);
    return (hint = Board.Hands.TryFind(Res::Get("AudioVideo.Timestamp.Paused"))) != nullptr;
  });
  EXPECT_TRUE(QRectF(0, 0, 1280, 800).contains(hint->mapRectToScene(hint->boundingRect())));
  Board.Hands.SavePicture("film-hint");
}

TEST_F(Films, ThatAreTurnedAreDrawnTurned) {
  Board.Project.Write("light.mp4", TrafficLight());
  Board.Project.Write("light_meta.json", R"({"orientation": 90, "video": {"autoplay": false}})");
  Show("light.mp4");
  const auto frame = WaitFor(VideoPlugin().RenderAsync(InstancePage::CurrentOf(Film->Instance()), {}));
  const QImage picture = WaitFor(frame->GetSoftwareBitmapAsync());
  EXPECT_GT(picture.height(), picture.width());
}

TEST_F(Films, KeepInkOnlyOnTheFrameThatItWasDrawnOn) {
  Board.Project.Write("light.mp4", TrafficLight());
  Board.Project.Write("light_meta.json", Waiting);
  Show("light.mp4");
  const auto draw = [&] {
    Board.Hands.PenTo({400, 400});
    Board.Hands.PenTo({500, 420});
    Board.Hands.LiftPen();
    Board.Rest(), Board.Rest(), Board.Rest();
    return Film->Instance()->HasAnnotation();
  };
  WaitForColor("red");
  EXPECT_TRUE(draw());

  Board.Hands.Tap(QPointF(640, 300));
  SeekTo(0.5);
  WaitForColor("green");
  Board.Hands.SavePicture("film");
  EXPECT_EQ(RenderedColor(), "green");
  EXPECT_FALSE(Film->Instance()->HasAnnotation());

  EXPECT_TRUE(draw());
  Invoke("loop");
  Invoke("playPause");
  Settle();
  EXPECT_FALSE(Film->Instance()->HasAnnotation());
  EXPECT_FALSE(draw());
}

TEST_F(Films, OpenAgainOnTheFrameThatWasDrawnOnAndChangeNothing) {
  Board.Project.Write("light.mp4", TrafficLight());
  Show("light.mp4");
  const auto position = [this] { return ViewOf(Film->Root())->Control()->Playback().Position(); };
  WaitUntil([&] { return position() > 100ms; });
  Invoke("playPause");
  WaitForState(PlayerState::Paused);
  Board.Hands.PenTo({400, 400});
  Board.Hands.PenTo({500, 420});
  Board.Hands.LiftPen();
  WaitUntil([&] { return Film->Instance()->HasAnnotation(); });
  Media::WritePosition(Film->CurrentPage()->Data(), 0ms);  // It has shown other frames since it was stopped.
  const Milliseconds drawnOn = position();

  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  Film = &Board->AllItems().front()->Instance();
  WaitForColor("red");
  EXPECT_TRUE(Film->Instance()->HasAnnotation());
  EXPECT_EQ(position(), drawnOn);
  EXPECT_FALSE(Board.Project->ModifiedSinceLastSave());
}

TEST_F(Films, StandStillAndMutedAtTheirFrameUntilTheirTileIsTapped) {
  Board.Project.Write("light.mp4", TrafficLight());
  Board.Project.Write("light_meta.json", R"({"video": {"loop": true}})");  // So that it plays whenever somebody looks.
  Show("light.mp4");
  WaitForState(PlayerState::Playing);
  Invoke("playPause");
  SeekTo(0.5);
  ViewOf(Film->Root())->Control()->Bar()->ToggleMute();

  const AppService& app = Board.Project.App();
  const auto reopen = [&] {
    Board.Project.SaveAndReopen();
    Board.ShowAnew();
  };
  const auto close = [&] {
    const auto instance = Film->Instance();
    Film->RequestClose();
    WaitUntil([&] {
      Board.Rest();
      return !Board.Project->IsRootWorkspaceInstance(*instance);
    });
    return instance;
  };
  const struct {
    const char* Why;
    std::function<void()> Return;
    bool Plays = false;
  } cases[] = {
      {"saved", reopen},
      {"saved again", reopen},
      {"duplicated",
       [&] {
         WaitFor(app.DuplicateInstanceAndShowAsync(Film->Root()));
         close();
       }},
      {"from the history", [&] { app.ShowItemInstance(close(), ItemInstanceShowSource{InitialStateSource::History}); }},
      {"by its tile", [&] { app.ShowItem(close()->Item(), ItemInstanceShowSource()); }, true},
      {"played when it was closed",
       [&] { app.ShowItemInstance(close(), ItemInstanceShowSource{InitialStateSource::History}); }, true},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.Why);
    c.Return();
    Settle();
    Film = &Board->AllItems().back()->Instance();
    WaitForState(c.Plays ? PlayerState::Playing : PlayerState::Paused);
    EXPECT_EQ(ViewOf(Film->Root())->Control()->Bar()->IsMuted(), !c.Plays);
    const auto frames = ViewOf(Film->Root())->Control()->Frames();
    if (!c.Plays)
      WaitUntil([&] { return !frames->Newest().isNull() && ColorName(frames->Newest().pixelColor(9, 9)) == "green"; });
  }
}

TEST_F(Films, ThatNobodyHasStoppedPlayWheneverTheyComeBack) {
  Board.Project.Write("hidden.mp4", TrafficLight());
  Board.Project.Write("hidden_meta.json", R"({"video": {"controls": {"hide": true}}})");
  Board.Project.Write("closing.mp4", TrafficLight());
  Board.Project.Write("closing_meta.json", R"({"video": {"autoclose": true}})");
  Show("hidden.mp4");
  WaitForState(PlayerState::Ended);
  Board.Project.SaveAndReopen();
  Board.ShowAnew();
  Film = &Board->AllItems().front()->Instance();
  WaitForState(PlayerState::Playing);

  Show("closing.mp4");
  const auto closed = Film->Instance();
  WaitUntil([&] {
    Board.Rest();
    return !Board.Project->IsRootWorkspaceInstance(*closed);
  });
  Board.Project.App().ShowItemInstance(closed, ItemInstanceShowSource{InitialStateSource::History});
  Settle();
  Film = &Board->AllItems().back()->Instance();
  WaitForState(PlayerState::Playing);
}

TEST_F(Films, ThatHaveEndedPlayAnewHoweverOftenTheirProjectIsOpenedAnew) {
  const char* silent = "-filter_complex color=red:s=160x90:d=2[r];color=blue:s=160x90:d=0.5[b];[r][b]concat=n=2,fps=25";
  Board.Project.Write("silent.mp4", MakeClip("mp4", silent));
  Show("silent.mp4");
  for (int returns = 0; returns < 2; ++returns) {
    WaitForState(PlayerState::Ended);
    ViewOf(Film->Root())->StoreRun();
    Board.Project.SaveAndReopen();
    Board.ShowAnew();
    Film = &Board->AllItems().front()->Instance();
    WaitForColor("blue");
    WaitUntil([this] { return !ViewOf(Film->Root())->Control()->Playback().IsOpening(); });
  }
  Invoke("playPause");
  WaitForColor("red");
}

TEST_F(Films, WithoutAnIndexStandWhereTheyShould) {
  const QString film =
      "-filter_complex color=red:s=160x90:d=4[r];color=lime:s=160x90:d=2[g];color=blue:s=160x90:d=2[b];"
      "[r][g][b]concat=n=3,fps=25";
  // Without the noise, the last key frame would lie close to the end.
  Board.Project.Write("noisy.mpg", MakeClip("mpg", film + ",noise=alls=20:allf=t;sine=d=8 -b:v 4M"));
  Board.Project.Write("one-key.ts", MakeClip("ts", film + " -g 250 -sc_threshold 0"));
  for (const QString name : {"noisy", "one-key"}) {
    Board.Project.Write(name + "_meta.json", Waiting);
    Show(name + (name == "noisy" ? ".mpg" : ".ts"));
    ViewOf(Film->Root())->Control()->Playback().StartPaused(8s);
    WaitForColor("blue");
    ViewOf(Film->Root())->Control()->Playback().Seek(5s);
    WaitForColor("green");
  }
}

TEST_F(Films, InAFolderFollowOneAnotherInTheirOwnShapes) {
  Board.Project.Write("tour.video/1 - Phone.mp4", PhoneClip());
  Board.Project.Write("tour.video/2 - Notes.txt", "not played");
  Board.Project.Write("tour.video/3 - Song.mp3", Song("mp3", true));
  Board.Project.Write("tour.video/3 - Song_meta.json", R"({"name": "Encore"})");
  Show("tour.video", {360, 640});
  WaitForState(PlayerState::PlaylistBreak);
  WaitForColor("red", {640, 200});
  WaitForColor("blue", {640, 440});
  Board.Hands.SavePicture("break");

  Board.Hands.Tap("Next: Encore");
  Board.Rest();
  WaitForColor("green");
  EXPECT_EQ(Film->AspectRatio(), 2);
  WaitForState(PlayerState::Ended);

  Board.Hands.Tap(QPointF(500, 300));
  Board.Hands.Tap("Playlist");
  Board.Hands.SavePicture("playlist");
  Board.Hands.Tap("Phone");
  EXPECT_EQ(Film->AspectRatio(), 90.0 / 160);
}

TEST_F(Films, ThatCannotBePlayedSaySoAndFollowNoReference) {
  const QByteArray other = Board.Project.Write("other.ts", TrafficLight("ts")).ToString().toUtf8();
  const std::pair<const char*, QByteArray> cases[] = {
      {"rubbish.mp4", "no film"},
      {"empty.avi", ""},
      {"list.mp4", "#EXTM3U\n" + other + "\n"},
      {"stream.ts", "#EXTM3U\n#EXT-X-TARGETDURATION:3\n#EXTINF:3,\nfile://" + other + "\n#EXT-X-ENDLIST\n"},
      {"cuts.mov", "# mpv EDL v0\n" + other + "\n"},
  };
  for (const auto& [name, content] : cases) Board.Project.Write(name, content);
  for (const auto& [name, content] : cases) {
    Show(name, {480, 360});
    WaitForState(PlayerState::Error);
    EXPECT_EQ(Film->AspectRatio(), 4.0 / 3) << name;
    EXPECT_TRUE(Board.Hands.TryFind("This file cannot be played.")) << name;
  }
  Board.Hands.SavePicture("failure");
}

TEST_F(Films, ServeAsStandbyAndBackground) {
  Board.Project.Write("_standby/1.mp4", "no film");
  Board.Project.Write("_standby/2.mp4", PhoneClip());
  Board.Project.Write("_background.mp4", PhoneClip());
  const auto standby = Board.Project->StandbyItemInstances();
  ASSERT_EQ(standby.size(), 2);
  for (const auto& instance : standby) {
    const auto view = ViewOf(instance);
    bool hasEnded = false;
    const Subscription ending = view->MediaEnded.Subscribe([&] { hasEnded = true; });
    WaitUntil([&] { return hasEnded; });
    EXPECT_EQ(view->HasFailed(), instance == standby.front());
    EXPECT_FALSE(view->Control()->Bar());
  }

  const auto background = ViewOf(Board.Project->BackgroundItemInstance());
  Milliseconds latest{0};
  WaitUntil([&] {  // Until it has come round.
    const Milliseconds position = background->Control()->Playback().Position();
    return position < std::exchange(latest, position);
  });
  EXPECT_TRUE(background->IsPlaying());
  EXPECT_TRUE(Board.Project->BackgroundItemInstance()->MenuActions().IsEmpty());
}

TEST_F(Films, TakeTheirSettingsFromMetadata) {
  Board.Project.Write("talk.mp4");
  Board.Project.Write("talk_meta.json", R"({"table": {"hideCommands": true}, "video": {"backgroundColor": "#80FF0000",
      "autoplay": {"value": false, "delay": 2.5}, "timestamps": {"pauseat": "01:30;00:10,,xx:yy;1:15:30;1:30"}}})");
  const auto controls = Media::PlayableControls::Of(*Board.Project.Find("talk.mp4"));
  EXPECT_EQ(controls.PauseAt, (std::vector<Milliseconds>{10s, 90s, 75min + 30s}));
  EXPECT_EQ(controls.AutoPlayDelay, 2500ms);
  EXPECT_EQ(controls.BackgroundColor, QColor(255, 0, 0, 128));
  EXPECT_FALSE(controls.AutoPlay);
  EXPECT_FALSE(controls.AutoRewind);
  EXPECT_TRUE(controls.AlwaysHideControls);
}

TEST_F(Films, DrawnIntoAPictureShowTheirStillAndPlayNothing) {
  Board.Project.Write("light.mp4", TrafficLight());
  const auto instance = Board.Project.Show("light.mp4")->Instance();
  Media::WritePosition(instance->CurrentPage()->Data(), 2500ms);
  const auto drawn = WorkspaceItemInstance::Create(Core::UI::ItemInstance::From(instance), {}, true);
  WaitFor(drawn->PrepareAsync());
  const auto view = ViewOf(drawn);
  WaitUntil([&] { return view->IsInitialized(); });

  EXPECT_FALSE(view->Control());
  EXPECT_EQ(ColorName(QImage::fromData(std::get<QByteArray>(view->Still().Content)).pixelColor(9, 9)), "blue");
  drawn->Close();
}

TEST_F(Films, SayThatNotesAndInkStayHere) {
  for (const char* file : {"song.wav", "note.wav"}) Board.Project.Write(file, "x");
  const auto song = Board.Project.Show("song.wav")->Instance();
  const auto note = Board.Project.Find("note.wav");
  note->Metadata().SetValue("disableExport", true);
  const auto skipped = [&] {
    QStringList messages;
    const ExportData data{.Stream = std::make_shared<MemoryStream>(),
                          .OnSkipped = [&](const QString& message) { messages << message; }};
    WaitFor(MusicPlugin().ExportInstanceAsync(data, song, nullptr));
    return messages.size();
  };
  EXPECT_EQ(skipped(), 0);
  Board.Project->CreateItemInstance(note, song->CurrentPage());
  EXPECT_EQ(skipped(), 0) << "it isn't meant to leave";
  note->Metadata().SetValue("disableExport", false);
  EXPECT_EQ(skipped(), 1);

  note->Metadata().SetValue("disableExport", true);
  WaitFor(song->CurrentPage()->Annotation()->AppendAsync(Ink::InkStroke({{1, 2}, {30, 40}}, {})));
  EXPECT_EQ(skipped(), 1);
}

TEST_F(Films, LeaveWholeOrNotAtAll) {
  const QByteArray content(3'000'000, 'x');
  const FilePath file = Board.Project.Write("long.wav", content);
  const auto song = Board.Project.Show("long.wav")->Instance();
  EXPECT_EQ(song->Item()->InitialAspectRatio, 1);
  const auto copy = std::make_shared<MemoryStream>();
  WaitFor(MusicPlugin().ExportInstanceAsync({.Stream = copy}, song, nullptr));
  EXPECT_TRUE(WaitFor(copy->ToBytesAsync()) == content);

  struct Shrinking final : ByteStream {
    QString Source;
    qint64 Size() const override { return 0; }
    Task<QByteArray> ReadRangeAsync(qint64, qint64, std::stop_token) override { co_return {}; }
    Task<> WriteRangeAsync(qint64, QByteArray) override {
      QFile::resize(Source, 10);
      co_return;
    }
  };
  const auto target = std::make_shared<Shrinking>();
  target->Source = file.ToString();
  EXPECT_THROW(WaitFor(MusicPlugin().ExportInstanceAsync({.Stream = target}, song, nullptr)), Exception);
}

}  // namespace
}  // namespace Ivra::Testing
