#include "Ivra.BasePlugin/Form/FormPlugin.h"

#include "Ivra.BasePlugin/Common/Questions.h"
#include "Ivra.BasePlugin/Form/FormExtension.h"
#include "Ivra.BasePlugin/Form/FormViewModel.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"

namespace Ivra::BasePlugin {

void FormPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Form";
  kind.Icon = Glyphs::Form;
  kind.SetExtension<FormExtension, FormViewModel>("qrc:/Ivra/BasePlugin/Form/FormView.qml");
  RegisterQuestions(kind);
  kind.AddIdentifier(ResourceStoreType::Directory, {"form"});
}

}  // namespace Ivra::BasePlugin
