#include "Ivra.BasePlugin/Guestbook/GuestbookPlugin.h"

#include "Ivra.BasePlugin/Common/Additions.h"
#include "Ivra.BasePlugin/Guestbook/GuestbookExtension.h"
#include "Ivra.BasePlugin/Guestbook/GuestbookViewModel.h"
#include "Ivra.BasePlugin/Image/ImageExtension.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Ink/InkAnnotation.h"

namespace Ivra::BasePlugin {

void GuestbookPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "Guestbook";
  kind.Icon = ImageExtension::Icon;
  kind.Preview = "qrc:/Ivra/BasePlugin/Assets/img/GuestbookPreview.svg";
  kind.SetExtension<GuestbookExtension, GuestbookViewModel>("qrc:/Ivra/BasePlugin/Guestbook/GuestbookView.qml");
  kind.AddIdentifier(ResourceStoreType::Directory, {"guestbook"});
}

double GuestbookPlugin::GetInstanceAspectRatio(const InstancePage& page) const {
  return page.Instance->Item()->InitialAspectRatio;
}

Task<> GuestbookPlugin::ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                            std::shared_ptr<IExportHelper>) {
  const auto item = instance->Item();
  co_await item->EnsurePreparedAsync({.CancellationToken = data.Progress.CancellationToken});
  const auto book = item->Extension<GuestbookExtension>();
  if (!book || !book->Background()) throw InvalidOperationException(item->ErrorDescription());

  TellWhatStays(data, *instance, InkLeaves::Yes);
  const GuestbookPages stored = co_await book->LoadPagesAsync(instance->Project());
  std::vector<Ink::InkStroke> unsaved;
  if (const auto writing = instance->FindPage(instance->CurrentPageId()))
    unsaved = co_await writing->Annotation()->GetStrokesAsync();
  const double pageUnits = GuestbookService::PageUnitsPerInkUnit(book->AspectRatio());
  QStringList pages = co_await RunInBackground([=] {
    QStringList all = stored.All();
    if (!unsaved.empty()) all << GuestbookService::SerializePage(GuestbookService::Scaled(unsaved, pageUnits));
    return all;
  });
  if (pages.isEmpty()) pages = {{}, {}};  // The open book, as yet without a word.
  co_await Resolve<IGuestbookExporter>()->ExportGuestbookToPdfAsync(pages, book->Background()->StorageFile(), data,
                                                                    GuestbookService::AddGuestbookNotesToImage);
}

}  // namespace Ivra::BasePlugin
