#include "Ivra.BasePlugin/Guestbook/GuestbookExtension.h"

#include "Ivra.BasePlugin/Common/KeysOfItem.h"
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
      own ? ImageInfo::Of(own) : Core::PackagedImage("qrc:/Ivra/BasePlugin/Assets/img/GuestbookBackground.svg");
  if (!co_await background->EnsureSizeLoadedAsync()) throw Exception(Res::Get("Guestbook.BadBackground"));
  _background = background;
  item->InitialAspectRatio = AspectRatio();
}

double GuestbookExtension::AspectRatio() const {
  const QSize size = _background ? _background->Size().value_or(QSize()) : QSize();
  return size.isEmpty() ? 1 : 1.0 * size.width() / size.height();
}

// Pages.

std::pair<QString, QStringList> GuestbookExtension::storedIn(const Project& project) const {
  if (!project) return {};
  QStringList keys = KeysOf(GetItem(), project->Data().GetInternalStore()), sets;
  if (const QString own = GetItem().Id(); keys.contains(own)) keys = {own};
  keys.removeIf([&](const QString& key) { return _idsOfOthers.contains(key); });
  for (const QString& key : keys) sets.append(project->Data().GetValue(key, ""));
  sets.removeAll("");
  return {sets.size() == 1 ? sets.first() : sets.join(';'), keys};
}

Task<GuestbookPages> GuestbookExtension::LoadPagesAsync(Project project) {
  return RunInBackground([stored = storedIn(project).first] { return GuestbookPages(stored); });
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
    const QString before = storedIn(project).first;
    const std::optional<QString> after =
        co_await RunInBackground([before, change] { return change(GuestbookPages(before)); });
    if (!after) co_return;
    const auto [now, keys] = storedIn(project);
    if (!now.isSharedWith(before) && now != before) continue;  // Somebody else was quicker.
    for (const QString& key : keys)
      if (key != item->Id()) project->Data().Remove(key);
    co_return project->Data().SetValue(item->Id(), Json(*after));
  }
}

}  // namespace Ivra::BasePlugin
