#pragma once
#include <QHash>
#include <list>

#include "Ivra.Core/DebugCounter.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Sdk/Project/IItemInstance.h"

namespace Ivra::Core::UI {

class ItemInstance;
class Project;

/// Owns instances, in the order of their coming: a page, or the root of a project.
/// They come and go through `ItemInstance::SetParentContainer`, at a cost that does not grow with their number.
class ItemInstanceContainer {
 public:
  using List = std::list<std::shared_ptr<ItemInstance>>;

  virtual ~ItemInstanceContainer() = default;

  const List& Attached() const { return _attached; }
  /// Stored records of instances whose items cannot be found now. They go back into whatever is stored, unchanged.
  std::vector<JsonObject> Missing;
  /// These, then for each what is attached to its pages, at any depth.
  std::vector<std::shared_ptr<ItemInstance>> AllAttached() const;

 private:
  friend class ItemInstance;
  List _attached;
};

class ItemInstancePage final : public ItemInstanceContainer, public IItemInstancePage {
 public:
  ItemInstancePage(QString id, const std::shared_ptr<ItemInstance>& parent,
                   std::shared_ptr<Ink::InkAnnotation> annotation, JsonObject data);

  const QString& Id() const override { return _id; }
  const std::shared_ptr<Core::Item>& Item() const override { return _item; }
  std::shared_ptr<IItemInstance> Parent() const override { return _parent.lock(); }
  int Orientation() const override;
  MetadataContainer& Data() const override { return _data; }
  const std::shared_ptr<Ink::InkAnnotation>& Annotation() const override { return _annotation; }
  ItemInstances Instances() const override;
  bool IsEmpty() const override;

 private:
  QString _id;
  std::weak_ptr<IItemInstance> _parent;
  std::shared_ptr<Core::Item> _item;
  std::shared_ptr<Ink::InkAnnotation> _annotation;
  mutable MetadataContainer _data;
};

/// What an instance begins with.
struct ItemInstanceSetup {
  JsonObject Data;
  /// Where it is empty, the item's default page.
  QString CurrentPageId;
  /// Where it is empty, or the project has given it away already, a new one.
  QString Id;
};

/// `Project::CreateInstance` makes those that are saved.
class ItemInstance final : public IItemInstance, public std::enable_shared_from_this<ItemInstance> {
 public:
  /// It is attached to nothing yet.
  ItemInstance(std::shared_ptr<Core::Item> item, ItemInstanceSetup setup, std::weak_ptr<UI::Project> project = {});

  /// The class behind the contract: there is no other.
  static std::shared_ptr<ItemInstance> From(const std::shared_ptr<IItemInstance>& instance) {
    return std::static_pointer_cast<ItemInstance>(instance);
  }

  /// Four hexadecimal digits and a running number. The digits are drawn anew for as long as the id is taken.
  static QString NewId(const std::function<bool(const QString&)>& isTaken);

  const QString& Id() const override { return _id; }
  const std::shared_ptr<Core::Item>& Item() const override { return _item; }
  std::shared_ptr<Sdk::IProject> Project() const override;
  std::shared_ptr<UI::Project> OwningProject() const { return _project.lock(); }
  std::shared_ptr<IItemInstancePage> ParentPage() const override;
  /// "Image 'Sunset' (4f2a17)"
  QString ToString() const;

  MetadataContainer& Data() const override { return _data; }
  QString Name() const override;
  void SetName(const QString& name) override;
  QString Subname() const override;
  void SetSubname(const QString& subname) override;
  int Orientation() const override;
  const QString& ThemeColor() const override { return _themeColor; }
  const QByteArray& Thumbnail() const override { return _thumbnail; }
  void SetThumbnail(QByteArray png) { _thumbnail = std::move(png); }
  /// Of the history: the page on which it lay when it was closed, or null.
  std::weak_ptr<IItemInstancePage> ClosedOn;

  const QString& CurrentPageId() const override { return _currentPageId; }
  /// For the board instance, which exchanges its children along with the page.
  void SetCurrentPageId(const QString& id);
  std::shared_ptr<IItemInstancePage> FindPage(const QString& id) const override { return _pagesById.value(id); }
  std::vector<std::shared_ptr<IItemInstancePage>> Pages() const override { return {_pages.begin(), _pages.end()}; }
  std::shared_ptr<IItemInstancePage> GetOrCreatePage(const QString& id) override { return GetOrCreatePage(id, {}, {}); }
  /// A page that exists stays as it is.
  std::shared_ptr<ItemInstancePage> GetOrCreatePage(const QString& id, std::shared_ptr<Ink::InkAnnotation> annotation,
                                                    JsonObject data);
  /// With its id.
  Event<QString> PageCreated;

  ItemInstances AllInstances() const override;
  bool HasAttachedItems() const override;
  bool HasAnnotation() const override;
  bool HasPageData() const override;
  bool HasOnlyIgnorableDataKeys() const override;
  /// Any of these lies on one of its pages, or the record of an item that is missing.
  bool HasPageContent() const { return !std::ranges::all_of(_pages, &ItemInstancePage::IsEmpty); }
  /// Somebody has put something into it.
  bool HasAnyData() const { return !HasOnlyIgnorableDataKeys() || HasPageContent(); }
  /// It comes blank from a toolbox, or is one of the built-in papers.
  bool IsPaperOrToolbox() const;

  /// Brings the stored text of all ink up to date: on every page, and at any depth.
  Task<> EnsureDataIsUpToDateAsync();
  /// Its data, its pages or their ink have changed since the last reset. What is attached speaks for itself.
  bool Modified() const;
  /// Whether there was anything to reset.
  bool ResetModified();

  /// Moves it there, and drops its thumbnail.
  void SetParentContainer(const std::shared_ptr<ItemInstanceContainer>& container);
  /// Ends it for good, with all that shows it or is attached to it. A second call does nothing.
  void Close();
  bool IsClosed() const { return _isClosed; }

 private:
  friend class ItemInstanceContainer;

  void leaveContainer();
  void setOrRemove(const QString& key, const QString& text);

  DebugCounter::Ref _counted{"ItemInstance"};
  std::shared_ptr<Core::Item> _item;
  QString _id;
  QString _themeColor;
  QString _currentPageId;
  mutable MetadataContainer _data;
  QByteArray _thumbnail;
  std::vector<std::shared_ptr<ItemInstancePage>> _pages;
  QHash<QString, std::shared_ptr<ItemInstancePage>> _pagesById;

  std::weak_ptr<UI::Project> _project;
  std::weak_ptr<ItemInstanceContainer> _container;
  ItemInstanceContainer::List::iterator _place;  // In the container, for as long as there is one.
  bool _modified = false;
  bool _isClosed = false;
};

}  // namespace Ivra::Core::UI

namespace Ivra {
using Core::UI::ItemInstance, Core::UI::ItemInstancePage, Core::UI::ItemInstanceSetup;
}
