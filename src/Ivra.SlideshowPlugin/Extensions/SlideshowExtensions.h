#pragma once
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Slides/Paging/SlideshowCommands.h"
#include "Ivra.SlideshowPlugin/Cache/SlideshowService.h"

namespace Ivra::SlideshowPlugin {

/// What documents, folders of pictures and reports share. Prepared means that the first slide can be shown.
class SlideshowExtensionBase : public Sdk::IItemExtension,
                               public Sdk::IBackgroundPreparation,
                               public Sdk::IBackgroundImageProvider,
                               public Slides::ISlideshow {
 public:
  const std::vector<Slides::Slide>& Slides() const override;
  /// The slide that a page of an instance shows, or null.
  const Slides::Slide* SlideOf(const QString& pageId) const;
  /// Once, unless it fails.
  Task<> EnsureSlidesAsync();

  /// Its name makes it the backdrop of a board, which nobody pages.
  bool IsBackground() const;
  // What the item says of its previous and next buttons.
  bool ControlsHide() const;
  std::optional<Slides::CommandsPosition> ControlsPosition() const;

  void Setup(Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;
  void Hurry() override;
  Task<std::shared_ptr<ImageInfo>> GetPreviewAsync() override;
  /// Ends early, and without a failure, when the token stops.
  Task<> EnsureFullyPreparedAsync(ItemProgressInfo progress) override;
  /// The same for those who may soon turn the pages. It leaves people the room that their own work needs.
  Task<> DrawAheadAsync(std::stop_token token) { return drawAllAsync(std::move(token), /*leavesRoom=*/true); }
  Task<std::optional<QColor>> GetBackgroundColorAsync() override;
  Task<std::shared_ptr<IIvraFile>> GetBackgroundImageSourceAsync() override;

 protected:
  /// Somebody has put it on a board, so that it is more than a tile.
  bool IsAwaited() const { return *_urgency > 0; }
  std::shared_ptr<quint64> Urgency() const { return _urgency; }

 private:
  virtual Task<SlideshowService::Imported> InitializeSlidesCoreAsync() = 0;
  Task<> hurryAsync();
  Task<> drawAllAsync(std::stop_token token, bool leavesRoom);

  const std::shared_ptr<quint64> _urgency = std::make_shared<quint64>(0);
  AsyncLazy<SlideshowService::Imported> _importing{[this] { return InitializeSlidesCoreAsync(); }};
  SlideshowService::Imported _imported;
};

/// A PDF or a PowerPoint file. "Deck.pdf" beside "Deck.pptx" is hidden, and shown in its place.
class SlideshowFileExtension final : public SlideshowExtensionBase {
 public:
  /// The file that the slides come from; null until an imported item is loaded.
  std::shared_ptr<IIvraFile> Source() const;
  /// Whether that is gone, or another, since the slides were read.
  Task<bool> HasChangedAsync();

  void Setup(Item& item) override;
  Task<std::shared_ptr<ImageInfo>> GetPreviewAsync() override;

 private:
  Task<SlideshowService::Imported> InitializeSlidesCoreAsync() override;
  QString importedAs() const;

  std::shared_ptr<Core::Resource> _shadow;
};

/// Each picture in the folder is a slide, and each slideshow in it a run of slides. Its side file
/// "_pois.json" adds to the pictures.
class SlideshowFolderExtension : public SlideshowExtensionBase {
 public:
  void Setup(Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;

 private:
  virtual Item::List GetSlideItemsContent() const { return GetItem().VisibleContent(); }
  Task<SlideshowService::Imported> InitializeSlidesCoreAsync() override;
};

/// Only the presentations whose names begin with "template" count.
class ReportFolderExtension final : public SlideshowFolderExtension {
 private:
  Item::List GetSlideItemsContent() const override;
};

}  // namespace Ivra::SlideshowPlugin
