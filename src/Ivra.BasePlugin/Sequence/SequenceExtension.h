#pragma once
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Sdk/Items/IFormerPageIds.h"
#include "Ivra.Sdk/Items/IItemExtension.h"
#include "Ivra.Slides/Model/Slide.h"

namespace Ivra::BasePlugin {

/// One layer: the same views of an object as in the other layers, in another state.
struct Sequence {
  QString Name;
  std::vector<Slides::Slide> Slides;
  /// The file of each slide, which a view can show without waiting for the slide's size.
  std::vector<PictureSource> Pictures;
};

/// A picture by its layer and its place in that, both from 0. Instances call their pages so: "0_12".
struct SequencePage {
  int Layer = 0;
  int Picture = 0;

  bool operator==(const SequencePage&) const = default;
  QString Id() const { return QString("%1_%2").arg(Layer).arg(Picture); }
};

namespace SequenceHelper {

/// What is no number counts as 0.
SequencePage ParsePageId(const QString& id);

}  // namespace SequenceHelper

/// A folder of pictures is one layer. One with folders that are sequences themselves has all their layers, the last
/// first, and its own pictures don't count.
class SequenceExtension final : public Sdk::IItemExtension, public Sdk::IFormerPageIds {
 public:
  static constexpr auto FormerFirstPage = "0";

  void Setup(Core::Item& item) override;
  Task<> PrepareAsync(ItemProgressInfo progress) override;
  Task<std::shared_ptr<ImageInfo>> GetPreviewAsync() override;

  /// The first picture's page was once "0". Where something was left on that and not on "0_0", it still is.
  QString RestoredPageId(const QString& current, const QStringList& pages) const override;

  /// Empty until it is prepared. Each layer has pictures.
  const std::vector<Sequence>& Sequences() const { return _sequences; }
  /// The picture that stands for a page of an instance: the first one of the layer, or of the first layer, where the
  /// page names none. The item is prepared.
  SequencePage PageShownFor(const QString& pageId) const;
  /// Null where the page names no picture.
  const Slides::Slide* SlideOf(const QString& pageId) const;
  const Slides::Slide& SlideAt(SequencePage page) const { return _sequences[page.Layer].Slides[page.Picture]; }
  const PictureSource& PictureAt(SequencePage page) const { return _sequences[page.Layer].Pictures[page.Picture]; }

 private:
  Task<> ensureSequencesAsync();
  Task<std::vector<Sequence>> readSequencesAsync();
  Task<Sequence> readPicturesAsync();

  AsyncLazy<std::vector<Sequence>> _reading{[this] { return readSequencesAsync(); }};
  std::vector<Sequence> _sequences;
};

}  // namespace Ivra::BasePlugin
