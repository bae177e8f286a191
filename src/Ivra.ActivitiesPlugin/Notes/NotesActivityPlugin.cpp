#include "Ivra.ActivitiesPlugin/Notes/NotesActivityPlugin.h"

#include "Ivra.ActivitiesPlugin/Notes/NotesActivityViewModel.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Export/INotesExporter.h"

namespace Ivra::ActivitiesPlugin {
namespace {

ExportableNotes notesOf(const IItemInstance& instance) {
  const MetadataContainer& data = instance.Data();
  ExportableNotes notes{.Title = data.GetValue<QString>(ItemDataKeys::ActivityName)};
  if (notes.Title.isEmpty()) notes.Title = instance.Item()->Name();

  const auto service = TryResolve<Sdk::IActivitiesService>();
  const auto session = service ? service->Session() : nullptr;
  const auto users = ReadableOf<Sdk::SerializedUser>::Read(data.GetValue<Json>(ActivityDataKeys::Users)).value();
  for (const SerializedNote& record : data.GetValue<NotesActivityData>(ActivityDataKeys::Data).Notes) {
    if (record.Messages.empty()) continue;
    const auto known = std::ranges::find(users, record.UserId, &Sdk::SerializedUser::UserId);
    NotesAuthor& author = notes.Authors.emplace_back();
    author.Name = known == users.end() ? record.UserId : known->UserName;
    if (session) author.Color = session->GetOrCreateUser(record.UserId, author.Name, /*add=*/false)->Theme().BaseColor;
    author.Notes = record.Messages;
  }
  return notes;
}

}  // namespace

void NotesActivityPlugin::Initialize(Sdk::ItemExtensionInfo& kind) {
  kind.ItemTypeName = "NotesActivity";
  kind.Icon =  // A page with a curved corner.
      "M4 3H20V14C17 14 14 17 14 21H4Z M6 5V19H12.2C12.8 15.4 15.2 12.8 18 12.2V5Z M8 8H16V10H8Z M8 12H13V14H8Z";
  kind.Preview = "qrc:/Ivra/ActivitiesPlugin/Assets/img/NotesActivityPreview.svg";
  kind.CanBeATemplate = true;
  kind.AddIdentifier(ResourceStoreType::Directory, {"notesactivity"});
  kind.SetExtension<NotesActivityExtension, NotesActivityViewModel>(
      "qrc:/Ivra/ActivitiesPlugin/Notes/NotesActivityView.qml");
}

Task<> NotesActivityPlugin::ExportInstanceAsync(ExportData data, std::shared_ptr<IItemInstance> instance,
                                                std::shared_ptr<IExportHelper>) {
  ExportableNotes notes = notesOf(*instance);
  if (notes.Authors.empty()) throw InvalidOperationException(Res::Get("NotesActivity.NothingToExport"));
  co_await Resolve<INotesExporter>()->ExportNotesAsXlsAsync(std::move(notes), data);
}

void NotesActivityExtension::Setup(Item& item) {
  item.NoButtonChrome = true;
  item.LightButtonChrome = true;
  item.InitialAspectRatio = 1.5;
  item.CanExportAsFile = true;
  item.CanDuplicate = false;
  item.CanHostPinnedItems = false;
  item.CanHostStickedItems = false;
  item.CanHostTapedItems = false;
}

}  // namespace Ivra::ActivitiesPlugin
