#pragma once
#include "Ivra.BasePlugin/Guestbook/GuestbookService.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Sdk/Items/IFormerIds.h"
#include "Ivra.Sdk/Items/IItemExtension.h"

namespace Ivra::Sdk {
class IProject;
}

namespace Ivra::BasePlugin {

/// A book's background, and its pages. These lie in the project's data alone, under the item's id: so all instances
/// share them, and whoever shows them follows `ValueChanged`. What lies under an id that the item had before its folder
/// was numbered anew belongs to the book too, and moves at the next change. But a book that has pages under today's id
/// has no others: those are of a namesake that is gone.
class GuestbookExtension final : public Sdk::IItemExtension, public Sdk::IFormerIds {
 public:
  using Project = std::shared_ptr<Sdk::IProject>;

  void Setup(Core::Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;
  void ExcludeFormerId(const QString& id) override { _idsOfOthers.insert(id); }

  /// Null until it is prepared.
  const std::shared_ptr<ImageInfo>& Background() const { return _background; }
  /// Width over height.
  double AspectRatio() const;

  /// What the project has at this moment. Null stands for no project, which has no pages.
  Task<GuestbookPages> LoadPagesAsync(Project project);
  /// Adds a page with that ink at the end.
  Task<> SavePageAsync(Project project, std::vector<Ink::InkStroke> strokes);
  /// Does nothing where the page at that place is no longer this one.
  Task<> DeletePageAsync(Project project, int index, QString page);

 private:
  /// Gives the new text, or nothing where all stays as it is. Runs on the pool.
  using Change = std::function<std::optional<QString>(const GuestbookPages& pages)>;

  /// All of it, with the keys under which it lies.
  std::pair<QString, QStringList> storedIn(const Project& project) const;
  Task<> changeAsync(Project project, Change change);

  std::shared_ptr<ImageInfo> _background;
  QSet<QString> _idsOfOthers;
};

}  // namespace Ivra::BasePlugin
