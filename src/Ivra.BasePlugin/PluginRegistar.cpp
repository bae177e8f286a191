#include "Ivra.BasePlugin/PluginRegistar.h"

#include "Ivra.BasePlugin/Calculator/CalculatorPlugin.h"
#include "Ivra.BasePlugin/Form/FormPlugin.h"
#include "Ivra.BasePlugin/Guestbook/GuestbookPlugin.h"
#include "Ivra.BasePlugin/Image/ImagePlugin.h"
#include "Ivra.BasePlugin/Miracast/MiracastPlugin.h"
#include "Ivra.BasePlugin/Miracast/MiracastService.h"
#include "Ivra.BasePlugin/Music/MusicPlugin.h"
#include "Ivra.BasePlugin/PowerBI/PowerBIPlugins.h"
#include "Ivra.BasePlugin/PowerBI/PowerBIService.h"
#include "Ivra.BasePlugin/ProductSheet/ProductSheetPlugin.h"
#include "Ivra.BasePlugin/Quizz/QuizzPlugin.h"
#include "Ivra.BasePlugin/ScaleRuler/ScaleRulerPlugin.h"
#include "Ivra.BasePlugin/Sequence/SequencePlugin.h"
#include "Ivra.BasePlugin/Simulators/Loan/LoanSimulatorPlugin.h"
#include "Ivra.BasePlugin/Simulators/Savings/SavingsPlanSimulatorPlugin.h"
#include "Ivra.BasePlugin/Timer/TimerPlugin.h"
#include "Ivra.BasePlugin/Video/VideoFolderPlugin.h"
#include "Ivra.BasePlugin/Video/VideoPlugin.h"
#include "Ivra.BasePlugin/VideoCapture/MediaCaptureDeviceMonitor.h"
#include "Ivra.BasePlugin/VideoCapture/VideoCapturePlugin.h"
#include "Ivra.BasePlugin/VideoCapture/VideoDeviceSourceCollectionPlugin.h"
#include "Ivra.BasePlugin/Web/CookieService.h"
#include "Ivra.BasePlugin/Web/HtmlPluginBase.h"
#include "Ivra.Framework/Core/Ioc.h"

namespace Ivra::BasePlugin {

void PluginRegistar::Register(Sdk::IPluginRegisterizer& plugins) {
  Ioc::RegisterDefault<CookieService>();
  Ioc::RegisterDefault<MediaCaptureDeviceMonitor>();
  Ioc::RegisterDefault<MiracastService>();
  Ioc::RegisterDefault<PowerBIService>();
  plugins.Register<ImagePlugin>();
  plugins.Register<VideoPlugin>();
  plugins.Register<MusicPlugin>();
  plugins.Register<VideoFolderPlugin>();
  plugins.Register<WebPlugin>();
  plugins.Register<HtmlAppPlugin>();
  plugins.Register<PowerBIPlugin>();
  plugins.Register<PowerBIItemPlugin>();
  plugins.Register<SequencePlugin>();
  plugins.Register<QuizzPlugin>();
  plugins.Register<GuestbookPlugin>();
  plugins.Register<ProductSheetPlugin>();
  plugins.Register<FormPlugin>();
  plugins.Register<TimerPlugin>();
  plugins.Register<CalculatorPlugin>();
  plugins.Register<ScaleRulerPlugin>();
  plugins.Register<LoanSimulatorPlugin>();
  plugins.Register<SavingsPlanSimulatorPlugin>();
  plugins.Register<VideoCapturePlugin>();
  plugins.Register<VideoDeviceSourceCollectionPlugin>();
  plugins.Register<MiracastPlugin>();
  plugins.Register<MiracastSourceCollectionPlugin>();
}

}  // namespace Ivra::BasePlugin
