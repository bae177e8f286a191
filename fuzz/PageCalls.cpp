// What an item's page asks of the application. Each line is tried as a call and as a message.
#include "Application.h"
#include "Ivra.BasePlugin/Web/Bridge/PageBridge.h"
#include "Ivra.BasePlugin/Web/CookieService.h"
#include "Ivra.BasePlugin/Web/HtmlPluginBase.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Support/Project/ServedProject.h"

using namespace Ivra;

namespace {

/// An open project with two pages.
struct Site {
  // The project is filled before Show opens page.html, and the instance it returns is the one each
  // bridge is built on. The second page is only written here, as something for a call to find.
  Site() {
    Ioc::RegisterDefault<BasePlugin::CookieService>();
    Project.Register<BasePlugin::WebPlugin>();
    Project.Write("page.html");
    Project.Write("folder.web/index.html");
    Instance = Project.Show("page.html");
  }
  // Both stores outlive a single input because the site does, so every name is removed from each;
  // otherwise one input's data could change the result of the next.
  void Forget() {
    for (MetadataContainer* data : {&Instance->Data(), &Project->Data()})
      for (const QString& name : data->GetInternalStore().Names()) data->Remove(name);
  }

  Testing::ServedProject Project;
  std::shared_ptr<IWorkspaceItemInstance> Instance;
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  // Created on the first input and never deleted, so all inputs share one open project.
  static Site& site = *new Site;
  const auto bridge = std::make_shared<BasePlugin::PageBridge>(site.Instance);
  bridge->Start();
  // Empty input still yields one empty line, so Answer runs at least twice.
  for (const QString& line : QString::fromUtf8(Fuzz::BytesOf(data, size)).split(u'\n'))
    for (const char* way : {"call", "post"})
      if (const QString answer = bridge->Answer(way, line); answer.isEmpty() || !QString("-=!").contains(answer[0]))
        qFatal("The page is told neither a result nor a failure.");
  site.Forget();
  return 0;
}
