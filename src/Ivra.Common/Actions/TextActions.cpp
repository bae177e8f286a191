#include "Ivra.Common/Actions/TextActions.h"

#include "Ivra.Core/Actions/ActionDetails.h"
#include "Ivra.Core/Actions/MenuAction.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Framework/Core/Text/Glyphs.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Common {
namespace {

constexpr Logger logger{"InkManipulationAction"};

bool hasSavedInk(const AnnotationSite* site) { return site && site->Analyzer() && site->Analyzer()->HasSavedInk(); }

void showDirection(MenuAction& action, const AnnotationSite* site) {
  action.SetLabel(Res::Get(hasSavedInk(site) ? "Menu.InkManipulation.ToInk" : "Menu.InkManipulation.ToText"));
  action.SetIcon(hasSavedInk(site) ? Glyphs::TextToInk : Glyphs::InkToText);
}

void store(MetadataContainer& data, const char* key, const QString& text) {
  if (text.isEmpty())
    data.Remove(key);
  else
    data.SetValue(key, text);
}

Task<> convertAsync(std::shared_ptr<IItemInstance> instance, IAnnotationAnalyzer* analyzer) {
  if (!analyzer) co_return;
  MetadataContainer& data = instance->Data();
  if (analyzer->HasSavedInk()) {
    analyzer->TextToInk();
    store(data, ItemDataKeys::Text, data.GetValue(ItemDataKeys::TypedText, ""));
    co_return data.Remove(ItemDataKeys::TypedText);
  }
  const QString written = co_await analyzer->InkToTextAsync({});
  if (written.isEmpty()) co_return;
  // What was typed while the handwriting was being read must not be lost: the text is taken afterwards.
  const QString typed = data.GetValue(ItemDataKeys::Text, "");
  store(data, ItemDataKeys::TypedText, typed);
  store(data, ItemDataKeys::Text, typed.isEmpty() ? written : typed + '\n' + written);
}

Task<> manipulateInkAsync(std::shared_ptr<MenuAction> action, IWorkspaceItemInstance& instance,
                          QPointer<AnnotationSite> site) {
  logger.UIAction(hasSavedInk(site) ? "ToInkAction" : "ToTextAction", DetailsOf(instance));
  action->SetIsEnabled(false);
  action->GoBackOrCloseMenu();  // The ring would hide the progress.
  const auto failure = co_await FailureOf(convertAsync(instance.Instance(), site ? site->Analyzer() : nullptr));
  if (failure) logger.Error("InkManipulation Error", failure);
  action->SetIsEnabled(true);
  showDirection(*action, site);
}

}  // namespace

void EnsureInkManipulationAction(IWorkspaceItemInstance& instance, QPointer<AnnotationSite> site) {
  const auto ensured = instance.EnsureAction("inkManipulation", [](MenuAction& made) { made.FollowsMetadata = false; });
  MenuAction& action = *ensured;
  const auto refresh = [&action, site](const auto&...) { showDirection(action, site); };
  refresh();
  action.Listening.Clear();
  action.Listening += instance.Data().ValueChanged.Subscribe(refresh);
  if (site) QObject::connect(site, &AnnotationSite::strokeContainerChanged, &action, refresh);  // Its page is loaded.
  action.OnAction([&action, &instance, site] { return manipulateInkAsync(SharedFrom(&action), instance, site); });
}

void EnsureAddTextAction(IWorkspaceItemInstance& instance, std::weak_ptr<Sdk::ITextInput> target) {
  instance.EnsureAction("addText", [&](MenuAction& action) {
    action.SetLabel(Res::Get("Menu.AddText.Label"));
    action.SetIcon(Glyphs::TypeText);
    action.FollowsMetadata = false;
    action.OnAction([&action, &instance, target] {
      Logger("AddTextAction").UIAction("AddText", DetailsOf(instance));
      if (const auto interaction = instance.Interaction(); interaction && !target.expired())
        interaction->StartTextInput(target);
      action.GoBackOrCloseMenu();
    });
  });
}

}  // namespace Ivra::Common
