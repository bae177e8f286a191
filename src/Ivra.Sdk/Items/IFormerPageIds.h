#pragma once
#include <QStringList>

namespace Ivra::Sdk {

/// For an item's extension whose pages were once called otherwise, so that stored instances find what lies on them.
class IFormerPageIds {
 public:
  virtual ~IFormerPageIds() = default;

  /// The page that a stored instance comes back to. `current` is the id that is stored for it, or empty for the item's
  /// default page, and `pages` are those of its pages that hold something.
  virtual QString RestoredPageId(const QString& current, const QStringList& pages) const = 0;
};

}  // namespace Ivra::Sdk
