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

Task<> convertAsync(std::shared_ptr<IItemInstance> instance, IAnnotationAnalyzer* analyzer,
                    std::shared_ptr<QString> typed) {
  if (!analyzer) co_return;
  QString text;
  if (analyzer->HasSavedInk()) {
    analyzer->TextToInk();
    text = *typed;
  } else {
    // What is typed while the handwriting is being read must not be lost: the text is taken afterwards.
    const QString written = co_await analyzer->InkToTextAsync({});
    text = *typed = instance->Data().GetValue(ItemDataKeys::Text, "");
    text += (text.isEmpty() || written.isEmpty() ? "" : "\n") + written;
  }
  if (text.isEmpty())
    instance->Data().Remove(ItemDataKeys::Text);
  else
    instance->Data().SetValue(ItemDataKeys::Text, text);
}

Task<> manipulateInkAsync(std::shared_ptr<MenuAction> action, IWorkspaceItemInstance& instance,
                          QPointer<AnnotationSite> site, std::shared_ptr<QString> typed) {
  logger.UIAction(hasSavedInk(site) ? "ToInkAction" : "ToTextAction", DetailsOf(instance));
  action->SetIsEnabled(false);
  action->GoBackOrCloseMenu();  // The ring would hide the progress.
  const auto failure = co_await FailureOf(convertAsync(instance.Instance(), site ? site->Analyzer() : nullptr, typed));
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
  action.OnAction([&action, &instance, site, typed = std::make_shared<QString>()] {
    return manipulateInkAsync(SharedFrom(&action), instance, site, typed);
  });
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
