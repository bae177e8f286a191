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

bool leadsToInk(const AnnotationSite* site) {
  const IAnnotationAnalyzer* analyzer = site ? site->Analyzer() : nullptr;
  return analyzer && analyzer->HasSavedInk() && !analyzer->HasNewInk();
}

void showDirection(MenuAction& action, const AnnotationSite* site) {
  action.SetLabel(Res::Get(leadsToInk(site) ? "Menu.InkManipulation.ToInk" : "Menu.InkManipulation.ToText"));
  action.SetIcon(leadsToInk(site) ? Glyphs::TextToInk : Glyphs::InkToText);
}

void store(MetadataContainer& data, const char* key, const QString& text) {
  if (text.isEmpty())
    data.Remove(key);
  else
    data.SetValue(key, text);
}

QStringList linesOf(QString text) { return text.remove('\r').split('\n'); }

/// The item's text without the lines that were handwriting. All of it where somebody has edited those.
QString typedText(const MetadataContainer& data) {
  const QString text = data.GetValue(ItemDataKeys::Text, "");
  QStringList lines = linesOf(text);
  for (const QString& converted : data.GetValue<QStringList>(ItemDataKeys::ConvertedText)) {
    const qsizetype place = lines.lastIndexOf(converted);
    if (place < 0) return text;
    lines.removeAt(place);
  }
  return lines.join('\n');
}

Task<> convertAsync(std::shared_ptr<IItemInstance> instance, AnnotationSite* site) {
  if (!site || !site->Analyzer()) co_return;
  MetadataContainer& data = instance->Data();
  if (leadsToInk(site)) {
    site->Analyzer()->TextToInk();
    store(data, ItemDataKeys::Text, typedText(data));
    data.Remove(ItemDataKeys::ConvertedText);
    co_return data.Remove(ItemDataKeys::TypedText);
  }
  // Where no ink is set aside, an earlier version of the program has left these lines behind.
  if (!site->Analyzer()->HasSavedInk()) data.Remove(ItemDataKeys::ConvertedText);
  const QString written = co_await site->Analyzer()->InkToTextAsync({});
  if (written.isEmpty()) co_return;
  // What was typed while the handwriting was being read must not be lost: the text is taken afterwards.
  const QString text = data.GetValue(ItemDataKeys::Text, "");
  store(data, ItemDataKeys::TypedText, typedText(data));
  data.SetValue(ItemDataKeys::ConvertedText,
                data.GetValue<QStringList>(ItemDataKeys::ConvertedText) + linesOf(written));
  store(data, ItemDataKeys::Text, text.isEmpty() ? written : text + '\n' + written);
}

Task<> manipulateInkAsync(std::shared_ptr<MenuAction> action, IWorkspaceItemInstance& instance,
                          QPointer<AnnotationSite> site) {
  logger.UIAction(leadsToInk(site) ? "ToInkAction" : "ToTextAction", DetailsOf(instance));
  action->SetIsEnabled(false);
  action->GoBackOrCloseMenu();  // The ring would hide the progress.
  const auto failure = co_await FailureOf(convertAsync(instance.Instance(), site));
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
  for (const auto changed : {&AnnotationSite::strokeContainerChanged, &AnnotationSite::inkChanged})
    if (site) QObject::connect(site, changed, &action, refresh);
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
