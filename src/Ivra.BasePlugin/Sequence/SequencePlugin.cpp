#include "Ivra.BasePlugin/Sequence/SequencePlugin.h"

#include "Ivra.BasePlugin/Sequence/SequenceViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Sdk/Board/BoardTransform.h"
#include "Ivra.Sdk/Export/IPdfExporter.h"

namespace Ivra::BasePlugin {
namespace {

using Sdk::BoardTransform, Slides::Slide;

Task<std::shared_ptr<ImageInfo>> pictureOfAsync(std::shared_ptr<Slides::SlideImage> image) {
  co_await image->HurryAsync();
  if (!image->Info()) throw InvalidOperationException(image->Failure());
  co_return image->Info();
}

}  // namespace

void SequencePlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Sequence";
  kind.Icon = "360";
  kind.SetExtension<SequenceExtension, SequenceViewModel>("qrc:/Ivra/BasePlugin/Sequence/SequenceView.qml");
  kind.RegisterStoreMetadata("poisFile", ResourceStoreType::File, {"pois.json"});
  kind.AddIdentifier(ResourceStoreType::Directory, {"sequence"});
  kind.NumbersChildren = true;
}

bool SequencePlugin::CanRender(const InstancePage& page) const {
  const auto sequence = page.Instance->Item()->Extension<SequenceExtension>();
  const Slide* const slide = sequence ? sequence->SlideOf(page.Id) : nullptr;
  return slide && !slide->HasVisibleInteractiveComponents();
}

Task<std::shared_ptr<ImageInfo>> SequencePlugin::RenderAsync(InstancePage page, std::stop_token token) {
  const Slide* const slide = page.Instance->Item()->Extension<SequenceExtension>()->SlideOf(page.Id);
  if (!slide) throw ArgumentException("There is no picture on the page " + page.Id + ".");
  co_return co_await WaitAsync(pictureOfAsync(slide->Image), token);
}

double SequencePlugin::GetInstanceAspectRatio(const InstancePage& page) const {
  const auto sequence = page.Instance->Item()->Extension<SequenceExtension>();
  if (!sequence || sequence->Sequences().empty()) return page.Instance->Item()->InitialAspectRatio;
  const Slide& slide = sequence->SlideAt(sequence->PageShownFor(page.Id));
  if (!slide.RecordedSize.isEmpty() || !slide.Image->Size().isEmpty()) return slide.GetAspectRatio();
  // Not every picture is measured as it is turned to, but the board has given the item its shape.
  const auto place = BoardTransform::TryDeserialize(page.Instance->Data().GetValue(BoardTransform::PositionKey, ""));
  return place ? place->Width / place->Height : page.Instance->Item()->InitialAspectRatio;
}

QString SequencePlugin::GetInstanceExportExtension(const IItemInstance& instance) const {
  return Core::FindPublicWebUrl(instance) ? "pdf" : "jpg";
}

Task<> SequencePlugin::ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                           std::shared_ptr<IExportHelper> helper) {
  const auto item = instance->Item();
  co_await item->EnsurePreparedAsync({.CancellationToken = data.Progress.CancellationToken});
  const auto sequence = item->Extension<SequenceExtension>();
  if (!sequence || sequence->Sequences().empty()) throw InvalidOperationException(item->ErrorDescription());

  const InstancePage page = InstancePage::CurrentOf(instance);
  const Slide slide = sequence->SlideAt(sequence->PageShownFor(page.Id));
  const std::optional<QUrl> address = Core::FindPublicWebUrl(*instance);
  if (slide.HasVisibleInteractiveComponents()) {
    if (address) co_return co_await Resolve<IPdfExporter>()->ExportWebUriAsync(instance, *address, data, helper, {});
    co_return co_await helper->DefaultExportAsync(instance, data);
  }
  const auto image = co_await pictureOfAsync(slide.Image);
  const QImage picture =
      co_await helper->AddAnnotationAndStickedItemsToImageAsync(co_await image->GetSoftwareBitmapAsync(), page);
  if (address) co_return co_await Resolve<IPdfExporter>()->ExportWebUriAsync(*address, picture, data, item->Theme());
  co_await ToStreamAsync(picture, data.Stream, std::nullopt, /*png=*/false);
}

}  // namespace Ivra::BasePlugin
