#include "Ivra.BasePlugin/Web/Internal/StandalonePage.h"

#include "Ivra.BasePlugin/Web/FillPage.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Ink/Format/InkFormat.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::BasePlugin {
namespace {

constexpr auto Marker = "<kova />";

/// Null for a page without ink.
Task<Json> annotationOfAsync(std::shared_ptr<IItemInstancePage> page) {
  if (!page || page->Annotation()->IsEmpty()) co_return Json();
  const std::vector<Ink::InkStroke> strokes = co_await page->Annotation()->GetStrokesAsync();
  if (strokes.empty()) co_return Json();
  const QByteArray picture = co_await RunInBackground([strokes] { return Ink::WriteInkGif(strokes).toBase64(); });
  const QRectF bounds = Ink::BoundsOf(strokes);
  co_return JsonObject{{"topLeft", JsonObject{{"X", bounds.left()}, {"Y", bounds.top()}}},
                       {"size", JsonObject{{"Width", bounds.width()}, {"Height", bounds.height()}}},
                       {"base64", QString::fromLatin1(picture)}};
}

Task<JsonObject> annotationsOfAsync(std::shared_ptr<IItemInstance> instance) {
  JsonObject annotations;
  for (const QString& id : instance->Data().GetValue<QStringList>("web.pages"))
    if (Json page = co_await annotationOfAsync(instance->FindPage(id)); !page.IsNull())
      annotations.Set(id, std::move(page));
  co_return annotations;
}

}  // namespace

Task<QByteArray> ToStandalonePageAsync(QString page, std::shared_ptr<IItemInstance> instance) {
  if (!page.contains(Marker)) co_return page.toUtf8();
  const auto project = instance->Project();
  const QString template_ = Res::GetTextResource(":/Ivra/BasePlugin/Assets/inject-api.html");
  const QString injection =
      FillPage(template_, {{"_INSTANCE_DATA_", instance->Data().GetInternalStore()},
                           {"_PROJECT_DATA_", project ? project->Data().GetInternalStore() : JsonObject()},
                           {"_PAGE_ANNOTATIONS_", co_await annotationsOfAsync(instance)}});
  co_return page.replace(Marker, injection).toUtf8();
}

}  // namespace Ivra::BasePlugin
