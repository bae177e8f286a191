#include "Ivra.BasePlugin/Guestbook/GuestbookExtension.h"

#include "Ivra.BasePlugin/Common/Questions.h"
#include "Ivra.Core/Images/PackagedImage.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::BasePlugin {

void GuestbookExtension::Setup(Item& item) {
  item.CanExportAsFile = true;
  item.CanAnnotate = true;
  item.CanDuplicate = false;
  item.CanCapture = false;
}

Task<> GuestbookExtension::PrepareAsync(ItemProgressInfo) {
  const auto item = shared_from_this();
  const auto own = SideFileOf(*item, Core::DefaultMetadata::Background.Name);
  const auto background =
      own ? ImageInfo::Of(own) : Core::PackagedImage("ms-appx:///Ivra.BasePlugin/Assets/img/GuestbookBackground.png");
  if (!co_await background->EnsureSizeLoadedAsync()) throw Exception(Res::Get("Guestbook.BadBackground"));
  _background = background;
  item->InitialAspectRatio = AspectRatio();
}

QString GuestbookExtension::ExtensionIcon() const {
  return "m 33 41 0 2 0 44 63 0 0 -46 -63 0 z m 4 4 39.203125 0 C 77.139139 53.305563 83.694437 59.860861 92 60.796875 "
         "L 92 83 l -4.986328 0 -14.5 -19.769531 -4.589844 7.652343 L 56.890625 56.171875 38.361328 82.642578 "
         "38.873047 83 37 83 37 45 Z M 80.199219 45 92 45 92 56.800781 C 85.862305 55.923473 81.076527 51.137695 "
         "80.199219 45 Z M 57.003906 62.986328 72.013672 83 42.994141 83 57.003906 62.986328 Z M 72.845703 70.449219 "
         "82.050781 83 l -5.892578 0 0.546875 -0.410156 -6.189453 -8.253906 2.330078 -3.886719 z";
}

Task<std::shared_ptr<ImageInfo>> GuestbookExtension::GetPreviewAsync() {
  co_return Core::PackagedImage("ms-appx:///Ivra.BasePlugin/Assets/img/GuestbookPreview.jpg");
}

double GuestbookExtension::AspectRatio() const {
  const QSize size = _background ? _background->Size().value_or(QSize()) : QSize();
  return size.isEmpty() ? 1 : 1.0 * size.width() / size.height();
}

// Pages.

QString GuestbookExtension::storedIn(const Project& project) const {
  return project ? project->Data().GetValue(GetItem().Id(), "") : QString();
}

Task<GuestbookPages> GuestbookExtension::LoadPagesAsync(Project project) {
  return RunInBackground([stored = storedIn(project)] { return GuestbookPages(stored); });
}

Task<> GuestbookExtension::SavePageAsync(Project project, std::vector<Ink::InkStroke> strokes) {
  return changeAsync(project, [strokes = std::move(strokes)](const GuestbookPages& pages) {
    return pages.With(GuestbookService::SerializePage(strokes));
  });
}

Task<> GuestbookExtension::DeletePageAsync(Project project, int index, QString page) {
  return changeAsync(project, [index, page](const GuestbookPages& pages) -> std::optional<QString> {
    const bool isThere = index >= 0 && index < pages.Count() && pages[index] == page;
    return isThere ? std::optional(pages.Without(index)) : std::nullopt;
  });
}

/// A full book is too long to be written anew on the home thread.
Task<> GuestbookExtension::changeAsync(Project project, Change change) {
  const auto item = shared_from_this();
  if (!project) throw InvalidOperationException("A guestbook needs a project.");
  for (;;) {
    const QString before = storedIn(project);
    const std::optional<QString> after =
        co_await RunInBackground([before, change] { return change(GuestbookPages(before)); });
    if (!after) co_return;
    const QString now = storedIn(project);
    if (!now.isSharedWith(before) && now != before) continue;  // Somebody else was quicker.
    co_return project->Data().SetValue(item->Id(), after->isEmpty() ? Json() : Json(*after));
  }
}

}  // namespace Ivra::BasePlugin
