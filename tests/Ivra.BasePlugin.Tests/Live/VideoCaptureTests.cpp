/*
 * Runs the camera item against fake cameras and microphones that a test plugs in, breaks and pulls
 * out at will. A small text file describes the wanted devices; showing it opens them, and frames
 * sent by the fake camera arrive in the item's view model. The fixture sees the open devices only
 * through weak pointers, so an expired one proves that the item has let go. Waiting and retrying
 * follow the board's clock, which the tests advance by hand.
 */
#include <gmock/gmock.h>

#include "Ivra.BasePlugin/VideoCapture/MediaCaptureDeviceMonitor.h"
#include "Ivra.BasePlugin/VideoCapture/VideoCapturePlugin.h"
#include "Ivra.BasePlugin/VideoCapture/VideoCaptureViewModel.h"
#include "Ivra.BasePlugin/VideoCapture/VideoDeviceSourceCollectionPlugin.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Services/Res.h"
#include "Support/Board/ServedBoard.h"
#include "Support/CountedFrames.h"
#include "Support/FakeLiveMedia.h"
#include "Support/LogRecorder.h"

namespace Ivra::BasePlugin {
namespace {

using namespace Testing;
using Media::PlayerState;
using testing::HasSubstr;

// The names overlap on purpose: "USB Camera" is also part of "USB Camera 2" and of the sound
// device's name, so a plain search for a part of the name would be ambiguous.
const DeviceInformation usb{"v1", "USB Camera", {}}, second{"v2", "USB Camera 2", {}};
const DeviceInformation front{"v3", "Indigo", Platform::Panel::Front};
const DeviceInformation usbSound{"a1", "Line (USB Camera)", {}}, headset{"a2", "Headset", {}};

struct VideoCapture : testing::Test {
  VideoCapture() {
    Ioc::RegisterDefault<MediaCaptureDeviceMonitor>();
    Board.Project.Register<VideoCapturePlugin>();
  }

  // An empty description leaves the choice to the file name, here "USB Camera". The instance is
  // kept for the helpers below, which all work on the one shown last.
  VideoCaptureViewModel& Show(const QByteArray& description, const QString& name = "USB Camera.videocapture") {
    Board.Project.Write(name, description);
    Instance = Board.Show(name, {{640, 400}, {640, 360}}).ViewModel().Instance();
    return dynamic_cast<VideoCaptureViewModel&>(*Instance->ExtensionView());
  }
  // Needs an open camera, because the locked pointer is used unchecked.
  void SendFrame(QSize size) const {
    QImage frame(size, QImage::Format_RGB32);
    frame.fill(Qt::darkCyan);
    Devices->Camera.lock()->Show(frame);
    Settle();
  }
  // An empty text stands for a device that is not open, so tables and joined ids can be compared
  // without a separate check.
  static QString IdOf(const std::weak_ptr<FakeLiveMedia::Device>& device) {
    return device.expired() ? QString() : device.lock()->Id;
  }
  void Choose(const QString& action) const { Instance->EnsureAction(action, {})->Invoke(); }
  // Read from the stored data of the instance; without an entry the state is None.
  PlayerState State() const { return Instance->Data().GetValue(Media::PlayerStateKey, PlayerState::None); }

  LogRecorder Log;
  std::shared_ptr<FakeLiveMedia> Devices = FakeLiveMedia::Install();
  ServedBoard Board;
  std::shared_ptr<IWorkspaceItemInstance> Instance;
};

TEST_F(VideoCapture, ItsFileNamesTheDevices) {
  // A star takes the first camera that is not an NDI source, here v2. "usb camera" finds v1
  // although v2 is listed earlier: an exact name, whatever its case, beats a partial one. Of two
  // lines with the same key the last one counts. Without a camera line the file name decides, less
  // its leading number. The microphone is the one that carries the camera's name, else the first
  // listed, a2. "Studio" fits only the NDI source, so nothing opens, not even a microphone.
  const struct {
    const char *Description, *Camera, *Microphone;
    bool IsMirrored = false;
  } cases[] = {
      {" videoDevice = * ", "v2", "a2"},
      {"VIDEODEVICE=usb camera\naudioDevice=", "v1", "a1"},
      {"videoDevice=Indigo\nvideoDevice=Camera 2", "v2", "a2"},
      {"audioDevice=head", "v1", "a2"},
      {"videoDevice=Indigo", "v3", "a2", true},
      {"videoDevice=Studio", "", ""},
  };
  Devices->Plug({{{"v0", "Studio ndi Source", {}}, second, usb, {"v4", "usb camera", {}}, front}, {headset, usbSound}});
  for (int number = 0; const auto& each : cases)
    Board.Project.Write(Format("{0} - USB Camera.videocapture", number++), each.Description);
  for (int number = 0; const auto& each : cases) {
    SCOPED_TRACE(each.Description);
    Instance =
        Board.Show(Format("{0} - USB Camera.videocapture", number++), {{640, 400}, {640, 360}}).ViewModel().Instance();
    EXPECT_EQ(IdOf(Devices->Camera), each.Camera);
    EXPECT_EQ(IdOf(Devices->Microphone), each.Microphone);
    // Only the camera on the front panel is mirrored, as its user expects to see a mirror image.
    if (const auto camera = Devices->Camera.lock()) EXPECT_EQ(camera->IsMirrored, each.IsMirrored);

    Instance->RequestClose();
    Board.Rest();
    // Both devices must be gone before the next case, or their ids could be mistaken for its
    // result.
    WaitUntil([&] { return Devices->Camera.expired() && Devices->Microphone.expired(); });
    EXPECT_EQ(State(), PlayerState::None);
  }
}

TEST_F(VideoCapture, APauseKeepsThePictureAndLetsGoOfTheDevices) {
  Devices->Plug({{usb}, {usbSound}});
  auto& camera = Show("");
  SendFrame({64, 48});
  // The shape follows the frame and not the 640 by 360 it was placed with: 64 / 48 = 4 / 3.
  EXPECT_DOUBLE_EQ(Instance->AspectRatio(), 4.0 / 3);

  Choose("playPause");
  EXPECT_EQ(State(), PlayerState::Paused);
  // The last picture stays although the camera is released, unlike after unplugging, where it has
  // to disappear.
  EXPECT_FALSE(camera.Frames()->Newest().isNull());
  EXPECT_TRUE(Devices->Camera.expired() && Devices->Microphone.expired());
  Board.Hands.SavePicture("camera-paused");

  Choose("playPause");
  EXPECT_EQ(IdOf(Devices->Camera) + IdOf(Devices->Microphone), "v1a1");
  EXPECT_EQ(camera.StatusMessage(), "");
}

TEST_F(VideoCapture, KeepsNoFrameThatHasPassed) {
  Devices->Plug({{usb}, {usbSound}});
  Show("");
  // Counted after the item is shown, so only frames sent by the loop matter. Of 100 at most three
  // may stay alive; a queue or a forgotten reference would let the number grow with each frame.
  const int before = CountedFrames::Alive();
  for (int frame = 0; frame < 100; ++frame) {
    Devices->Camera.lock()->Show(CountedFrames::Next());
    Settle();
  }
  EXPECT_LE(CountedFrames::Alive() - before, 3);
}

TEST_F(VideoCapture, SurvivesBeingPulledAndPluggedIn) {
  auto& camera = Show("");
  EXPECT_THAT(camera.StatusMessage().toStdString(), HasSubstr("Waiting for “USB Camera”"));
  Board.Hands.SavePicture("camera-waiting");
  Devices->Plug({{usb}, {usbSound}});
  SendFrame({16, 9});

  Devices->Camera.lock()->Fail("Read error");  // The stream breaks before the system misses the device.
  // The device is now really missing, so the earlier read error must give way to waiting, and the
  // old picture must not look like a live one.
  Devices->Plug({});
  EXPECT_THAT(camera.StatusMessage().toStdString(), HasSubstr("Waiting for"));
  EXPECT_TRUE(camera.Frames()->Newest().isNull());
  EXPECT_FALSE(camera.IsError());

  Devices->Plug({{usb}, {usbSound}});
  EXPECT_EQ(State(), PlayerState::Playing);
  EXPECT_EQ(IdOf(Devices->Camera) + IdOf(Devices->Microphone), "v1a1");
  // Recovering must not open the camera a second time while the first is still held.
  EXPECT_FALSE(Devices->HadTwoCameras);
}

TEST_F(VideoCapture, OneThatShowsNothingCountsAsUnpluggedUntilItDoes) {
  Devices->Plug({{usb}, {usbSound}});
  auto& camera = Show("");
  // The camera is open but sends no frame. After ten seconds this counts as waiting, not as an
  // error, and further rounds of ten seconds change nothing.
  Board.Clock.Advance(10s);
  for (int tries = 0; tries < 2; ++tries) {
    EXPECT_THAT(camera.StatusMessage().toStdString(), HasSubstr("Waiting for “USB Camera”"));
    EXPECT_FALSE(camera.IsError());
    Board.Clock.Advance(10s);
  }
  // The late frame is accepted because a camera is open again at this moment. Another 20 seconds
  // without a frame then do no harm, since the camera has shown that it works.
  SendFrame({16, 9});
  Board.Clock.Advance(20s);
  EXPECT_EQ(camera.StatusMessage(), "");
  EXPECT_FALSE(camera.Frames()->Newest().isNull());
}

TEST_F(VideoCapture, SaysWhyItFailedUntilATapSucceeds) {
  Devices->Plug({{usb}, {usbSound}});
  auto& camera = Show("");
  // The first reason is recognized and explained; the second is unknown and gets the general
  // message.
  for (const auto [why, said] : {std::pair{"Device is busy", "another application"}, {"Odd", "could not be started"}}) {
    Devices->Camera.lock()->Fail(why);
    EXPECT_THAT(camera.StatusMessage().toStdString(), HasSubstr(said));
    EXPECT_EQ(State(), PlayerState::Error);
    // A failure of the camera gives up the microphone too, so neither stays blocked while the
    // message is shown.
    EXPECT_TRUE(Devices->Camera.expired() && Devices->Microphone.expired());

    Board.Hands.Tap(QPointF(640, 400));
    EXPECT_EQ(camera.StatusMessage(), "");
    // Stops the test if the retry failed, because the next round uses the camera without checking
    // it.
    ASSERT_EQ(State(), PlayerState::Playing);
  }
}

TEST_F(VideoCapture, ItsSoundIsMutedOrTakenFromAnotherDevice) {
  Devices->Plug({{usb}, {usbSound, headset}});
  Show("");
  SendFrame({16, 9});
  Choose("videoCapture.showAudioSource");
  Board.Hands.SavePicture("camera-sources");
  Board.Hands.Tap("Headset");
  EXPECT_EQ(IdOf(Devices->Microphone), "a2");

  Board.Hands.Tap(QPointF(640, 400));
  Board.Hands.Tap(Res::Get("Media.Mute"));
  // Muting releases the microphone altogether instead of silencing it, while the camera keeps
  // running.
  EXPECT_TRUE(Devices->Microphone.expired());
  EXPECT_FALSE(Devices->Camera.expired());
}

TEST_F(VideoCapture, EachCameraIsOfferedWhileItIsThere) {
  Board.Get();
  VideoDeviceSourceCollectionPlugin cameras;
  Devices->Plug({{second, usb}, {usbSound}});
  ASSERT_EQ(cameras.Sources().Count(), 2);
  Devices->Plug({{usb, second}, {usbSound}});  // The system lists its usual one first, and that can change.
  ASSERT_EQ(cameras.Sources().Count(), 2);
  // The list keeps an order of its own: "USB Camera" comes first whichever camera the system names
  // first.
  EXPECT_EQ(cameras.Sources()[0]->Name(), usb.Name);
  Devices->Plug({{usb}, {usbSound}});
  ASSERT_EQ(cameras.Sources().Count(), 1);

  WaitFor(cameras.Sources()[0]->ImportAsync(Resolve<ISessionService>()));
  // Importing a source is enough to open its camera and the matching microphone. After reopening,
  // the saved item has the camera's name as its id.
  WaitUntil([&] { return IdOf(Devices->Camera) + IdOf(Devices->Microphone) == "v1a1"; });
  EXPECT_EQ(Board.Project.SaveAndReopen()->AllInstances().at(0)->Item()->Id(), "USB Camera");
}

}  // namespace
}  // namespace Ivra::BasePlugin
