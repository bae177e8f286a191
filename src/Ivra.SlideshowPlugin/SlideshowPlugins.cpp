#include "Ivra.SlideshowPlugin/SlideshowPlugins.h"

#include "Ivra.Core/Images/ImageService.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Export/IPdfExporter.h"
#include "Ivra.SlideshowPlugin/Editor/SlideshowDesignerViewModel.h"
#include "Ivra.SlideshowPlugin/Player/SlideshowViewModel.h"
#include "Ivra.SlideshowPlugin/UniverseSelector/UniverseSelectorViewModel.h"

namespace Ivra::SlideshowPlugin {
namespace {

template <class Extension>
void describe(Sdk::ItemExtensionInfo& kind, const QString& typeName) {
  kind.Cache = Resolve<SlideshowService>();
  kind.ItemTypeName = typeName;
  kind.Icon =
      "M 34 41 L 34 43 L 34 87 L 94 87 L 94 41 L 34 41 z M 38 45 L 90 45 L 90 83 L 38 83 L 38 45 z "
      "M 51.001953 55.083984 L 42.087891 63.998047 L 51.001953 72.914062 L 53.832031 70.085938 L 47.746094 64 "
      "L 53.832031 57.914062 L 51.001953 55.083984 z M 76.996094 55.083984 L 74.167969 57.914062 L 80.255859 64 "
      "L 74.169922 70.087891 L 76.998047 72.914062 L 85.912109 63.998047 L 76.996094 55.083984 z ";
  kind.CanBeATemplate = true;
  kind.SetExtension<Extension, SlideshowViewModel>("qrc:/Ivra/SlideshowPlugin/Player/SlideshowView.qml");
}

void showInEditor(Sdk::ItemExtensionInfo& kind) {
  kind.EditorDesignerView = Sdk::ViewInfo::Of<SlideshowDesignerViewModel>(SlideshowDesignerViewModel::View);
}

void describeFolder(Sdk::ItemExtensionInfo& kind, const QString& identifier) {
  kind.AddIdentifier(ResourceStoreType::Directory, {identifier});
  kind.RegisterStoreMetadata("poisFile", ResourceStoreType::File, {"pois.json"});
}

const Slides::Slide* slideOf(const InstancePage& page) {
  const auto slideshow = page.Instance->Item()->Extension<SlideshowExtensionBase>();
  return slideshow ? slideshow->SlideOf(page.Id) : nullptr;
}

}  // namespace

void SlideshowFilePlugin::Initialize(Info& kind) {
  describe<SlideshowFileExtension>(kind, "Slideshow");
  showInEditor(kind);
  kind.CanImportFromUri = true;
  kind.AddIdentifier(ResourceStoreType::File, {"pdf", "pptx", "ppsx"});
}

void SlideshowFolderPlugin::Initialize(Info& kind) {
  describe<SlideshowFolderExtension>(kind, "Slideshow");
  showInEditor(kind);
  kind.NumbersChildren = true;
  describeFolder(kind, "slideshow");
}

void ReportPlugin::Initialize(Info& kind) {
  describe<ReportFolderExtension>(kind, "Report");
  describeFolder(kind, "report");
}

void SlideshowUniverseSelectorPlugin::Initialize(Info& kind) {
  kind.Cache = Resolve<SlideshowService>();
  kind.ResourceIdentifiers = {{"pdf", ResourceStoreType::File}, {"pptx", ResourceStoreType::File}};
  kind.SetUniverseSelector<SlideshowUniverseSelectorExtension, UniverseSelectorViewModel>(
      "qrc:/Ivra/SlideshowPlugin/UniverseSelector/UniverseSelectorView.qml");
}

Task<> SlideshowPluginBase::ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                                std::shared_ptr<IExportHelper> helper) {
  const auto item = instance->Item();
  const auto exporter = Resolve<ISlideshowFileExporter>();
  co_await item->EnsureLoadedAsync(data.Progress);
  const auto document = item->Extension<SlideshowFileExtension>();
  const auto source = document ? document->Source() : nullptr;
  // What people have written belongs to the pages that they see.
  if (source && source->FileType() == u".pdf" && !co_await document->HasChangedAsync())
    co_return co_await exporter->AddAnnotationToPdfAsync(source, data, instance, helper);

  co_await item->EnsurePreparedAsync(data.Progress);
  if (item->State() == ItemState::Error) throw InvalidOperationException(item->ErrorDescription());
  co_await item->EnsureExtensionFullyPreparedAsync(data.Progress);
  const auto slideCount = static_cast<int>(item->Extension<SlideshowExtensionBase>()->Slides().size());
  co_await exporter->ExportSlidesToPdfAsync(instance, slideCount, data, helper);
}

double SlideshowPluginBase::GetInstanceAspectRatio(const InstancePage& page) const {
  const Slides::Slide* const slide = slideOf(page);
  const double ratio = slide ? slide->GetAspectRatio() : page.Instance->Item()->InitialAspectRatio;
  return page.Instance->Orientation() % 180 == 0 ? ratio : 1 / ratio;
}

// A slide without a picture is ours too: its view would only draw the failure.
bool SlideshowPluginBase::CanRender(const InstancePage& page) const {
  const Slides::Slide* const slide = slideOf(page);
  return slide &&
         (!slide->HasVisibleInteractiveComponents() || slide->Image->State() == Slides::SlideImageState::Error);
}

Task<std::shared_ptr<ImageInfo>> SlideshowPluginBase::RenderAsync(InstancePage page, std::stop_token token) {
  if (!slideOf(page)) throw ArgumentException("There is no slide on the page " + page.Id + ".");
  const auto image = slideOf(page)->Image;
  co_await WaitAsync(image->HurryAsync(), token);
  if (!image->Info()) throw InvalidOperationException(image->Failure());
  const int orientation = page.Instance->Orientation();
  if (orientation == 0) co_return image->Info();
  co_return co_await ImageService::GetInfoAsync(co_await image->Info()->GetSoftwareBitmapAsync({}, orientation));
}

}  // namespace Ivra::SlideshowPlugin
