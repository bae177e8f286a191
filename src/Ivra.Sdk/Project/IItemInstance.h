#pragma once
#include <QByteArray>
#include <QString>
#include <memory>
#include <vector>

namespace Ivra::Ink {
class InkAnnotation;
}
namespace Ivra::Core {
class Item;
class MetadataContainer;
}  // namespace Ivra::Core

namespace Ivra::Sdk {

class IItemInstance;
class IProject;
using ItemInstances = std::vector<std::shared_ptr<IItemInstance>>;

/// One page of an instance: a slide, a scene, or the only face of a picture.
class IItemInstancePage {
 public:
  virtual ~IItemInstancePage() = default;

  /// Chosen by the item's view; letter case counts.
  virtual const QString& Id() const = 0;
  virtual const std::shared_ptr<Core::Item>& Item() const = 0;
  /// The instance whose page it is; null once that is gone.
  virtual std::shared_ptr<IItemInstance> Parent() const = 0;
  virtual int Orientation() const = 0;

  virtual Core::MetadataContainer& Data() const = 0;
  /// Never null.
  virtual const std::shared_ptr<Ink::InkAnnotation>& Annotation() const = 0;
  /// The instances that are attached to this page, in the order of attaching.
  virtual ItemInstances Instances() const = 0;
  /// Whether the page has neither data nor ink nor attached instances.
  virtual bool IsEmpty() const = 0;
};

/// One use of an item in a project, with all that belongs to this use alone. It is saved with the project, whether
/// it is on the board or not.
class IItemInstance {
 public:
  virtual ~IItemInstance() = default;

  virtual const QString& Id() const = 0;
  /// Never null.
  virtual const std::shared_ptr<Core::Item>& Item() const = 0;
  /// Null for a standby instance, and once it is closed.
  virtual std::shared_ptr<IProject> Project() const = 0;
  /// The page that it is attached to, or null.
  virtual std::shared_ptr<IItemInstancePage> ParentPage() const = 0;
  /// The instance whose page that is, or null.
  std::shared_ptr<IItemInstance> Parent() const {
    const auto page = ParentPage();
    return page ? page->Parent() : nullptr;
  }

  virtual Core::MetadataContainer& Data() const = 0;
  /// The item's name, unless this instance was given its own. Setting an empty text takes that back.
  virtual QString Name() const = 0;
  virtual void SetName(const QString& name) = 0;
  virtual QString Subname() const = 0;
  virtual void SetSubname(const QString& subname) = 0;
  /// How far the content is turned within its frame: in degrees, between -360 and 360.
  virtual int Orientation() const = 0;
  /// The item's base colour when the instance was made: "#FF69305A".
  virtual const QString& ThemeColor() const = 0;
  /// A PNG of the current page; empty until one is rendered, and again when the instance changes its parent.
  virtual const QByteArray& Thumbnail() const = 0;

  // Looking at pages changes nothing.
  virtual const QString& CurrentPageId() const = 0;
  /// The page of that id; null where nobody has created it yet.
  virtual std::shared_ptr<IItemInstancePage> FindPage(const QString& id) const = 0;
  /// All pages that exist, in the order of their creation.
  virtual std::vector<std::shared_ptr<IItemInstancePage>> Pages() const = 0;
  /// The instances that are attached to any of its pages, and to those, at any depth.
  virtual ItemInstances AllInstances() const = 0;
  virtual bool HasAttachedItems() const = 0;
  virtual bool HasAnnotation() const = 0;
  virtual bool HasPageData() const = 0;
  virtual bool HasOnlyIgnorableDataKeys() const = 0;

  // Creating a page changes the project.
  virtual std::shared_ptr<IItemInstancePage> GetOrCreatePage(const QString& id) = 0;
  std::shared_ptr<IItemInstancePage> CurrentPage() { return GetOrCreatePage(CurrentPageId()); }
};

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::IItemInstance, Sdk::IItemInstancePage, Sdk::ItemInstances;
}
