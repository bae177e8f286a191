#include "Ivra.Core.UI/Model/ItemInstance.h"

#include <QRandomGenerator>

#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Ink/InkAnnotation.h"

namespace Ivra::Core::UI {

std::vector<std::shared_ptr<ItemInstance>> ItemInstanceContainer::AllAttached() const {
  std::vector<std::shared_ptr<ItemInstance>> all(_attached.begin(), _attached.end());
  for (const auto& instance : _attached)
    for (const auto& page : instance->_pages) std::ranges::move(page->AllAttached(), std::back_inserter(all));
  return all;
}

ItemInstancePage::ItemInstancePage(QString id, const std::shared_ptr<ItemInstance>& parent,
                                   std::shared_ptr<InkAnnotation> annotation, JsonObject data)
    : _id(std::move(id)),
      _parent(parent),
      _item(parent->Item()),
      _annotation(annotation ? std::move(annotation) : MakeShared<InkAnnotation>()),
      _data(std::move(data)) {}

int ItemInstancePage::Orientation() const {
  const auto parent = Parent();
  return parent ? parent->Orientation() : 0;
}

ItemInstances ItemInstancePage::Instances() const { return {Attached().begin(), Attached().end()}; }

bool ItemInstancePage::IsEmpty() const {
  return _data.IsEmpty() && _annotation->IsEmpty() && _annotation->SetAside().isEmpty() && Attached().empty() &&
         Missing.empty();
}

ItemInstance::ItemInstance(std::shared_ptr<Core::Item> item, ItemInstanceSetup setup,
                           std::weak_ptr<UI::Project> project)
    : _item(std::move(item)), _data(std::move(setup.Data)), _project(std::move(project)) {
  if (!_item) throw ArgumentException("item");
  _id = setup.Id.isEmpty() ? NewId([](const QString&) { return false; }) : setup.Id;
  _currentPageId = setup.CurrentPageId.isEmpty() ? _item->DefaultPageId : setup.CurrentPageId;
  _themeColor = ColorHelper::ToHexa(_item->Theme().BaseColor, true);
}

QString ItemInstance::NewId(const std::function<bool(const QString&)>& isTaken) {
  const auto draw = [] { return QString("%1").arg(QRandomGenerator::global()->bounded(0x10000), 4, 16, QChar('0')); };
  static QString prefix = draw();
  static quint64 count = 0;

  const QString number = QString::number(++count);
  while (isTaken(prefix + number)) prefix = draw();
  return prefix + number;
}

std::shared_ptr<IProject> ItemInstance::Project() const { return OwningProject(); }

std::shared_ptr<IItemInstancePage> ItemInstance::ParentPage() const {
  return std::dynamic_pointer_cast<ItemInstancePage>(_container.lock());
}

QString ItemInstance::ToString() const { return Format("{0} ({1})", _item->ToString(), _id); }

QString ItemInstance::Name() const {
  return _data.GetValue("name", _data.GetValue(ItemDataKeys::ActivityName, _item->Name()));
}
void ItemInstance::SetName(const QString& name) { setOrRemove("name", name); }
QString ItemInstance::Subname() const { return _data.GetValue("subname", _item->Subname()); }
void ItemInstance::SetSubname(const QString& subname) { setOrRemove("subname", subname); }

void ItemInstance::setOrRemove(const QString& key, const QString& text) {
  if (text.isEmpty())
    _data.Remove(key);
  else
    _data.SetValue(key, text);
}

int ItemInstance::Orientation() const {
  return _data.GetValue(ItemDataKeys::Orientation, _item->Metadata().GetValue(ItemDataKeys::Orientation, 0)) % 360;
}

void ItemInstance::SetCurrentPageId(const QString& id) {
  if (id == _currentPageId) return;
  _currentPageId = id;
  _modified = true;
}

std::shared_ptr<ItemInstancePage> ItemInstance::GetOrCreatePage(const QString& id,
                                                                std::shared_ptr<InkAnnotation> annotation,
                                                                JsonObject data) {
  if (auto page = _pagesById.value(id)) return page;
  auto page = std::make_shared<ItemInstancePage>(id, shared_from_this(), std::move(annotation), std::move(data));
  _pages.push_back(page);
  _pagesById.insert(id, page);
  _modified = true;
  PageCreated.Raise(id);
  return page;
}

ItemInstances ItemInstance::AllInstances() const {
  ItemInstances all;
  for (const auto& page : _pages) std::ranges::move(page->AllAttached(), std::back_inserter(all));
  return all;
}

bool ItemInstance::HasAttachedItems() const {
  return std::ranges::any_of(_pages, [](const auto& page) { return !page->Attached().empty(); });
}

bool ItemInstance::HasAnnotation() const {
  return std::ranges::any_of(_pages, [](const auto& page) { return !page->Annotation()->IsEmpty(); });
}

bool ItemInstance::HasPageData() const {
  return std::ranges::any_of(_pages, [](const auto& page) { return !page->Data().IsEmpty(); });
}

bool ItemInstance::HasOnlyIgnorableDataKeys() const {
  return std::ranges::all_of(
      _data.Keys(), [&](const QString& key) { return key.isEmpty() || _item->IgnorableDataKeys.contains(key); });
}

bool ItemInstance::IsPaperOrToolbox() const {
  return _item->RelativeOrigin().IsToolbox() || _item->TypeId().startsWith(u"Ivra.UI");
}

Task<> ItemInstance::EnsureDataIsUpToDateAsync() {
  ItemInstances instances = AllInstances();
  instances.push_back(shared_from_this());
  for (const auto& instance : instances)
    for (const auto& page : instance->Pages()) co_await page->Annotation()->EnsureSerializedAsync();
}

bool ItemInstance::Modified() const {
  const auto isModified = [](const auto& page) { return page->Data().Modified || page->Annotation()->Modified(); };
  return _modified || _data.Modified || std::ranges::any_of(_pages, isModified);
}

bool ItemInstance::ResetModified() {
  bool hadAny = std::exchange(_modified, false);
  hadAny |= std::exchange(_data.Modified, false);
  for (const auto& page : _pages) {
    hadAny |= std::exchange(page->Data().Modified, false);
    hadAny |= page->Annotation()->ResetModified();
  }
  return hadAny;
}

void ItemInstance::SetParentContainer(const std::shared_ptr<ItemInstanceContainer>& container) {
  if (!container) throw ArgumentException("container");
  if (_isClosed) throw InvalidOperationException(Format("{0} is closed.", ToString()));
  if (container == _container.lock()) return;

  const auto self = shared_from_this();
  leaveContainer();
  _container = container;
  _place = container->_attached.insert(container->_attached.end(), self);
  _modified = true;
}

void ItemInstance::leaveContainer() {
  if (const auto container = std::exchange(_container, {}).lock()) container->_attached.erase(_place);
  _thumbnail.clear();
}

void ItemInstance::Close() {
  if (std::exchange(_isClosed, true)) return;
  const auto self = shared_from_this();
  if (const auto project = OwningProject()) project->OnInstanceClosing(*this);
  _pagesById.clear();
  for (const auto& page : std::exchange(_pages, {}))
    for (const auto& child : ItemInstanceContainer::List(page->Attached())) child->Close();
  leaveContainer();
  if (const auto project = std::exchange(_project, {}).lock()) project->OnInstanceClosed(self);
}

}  // namespace Ivra::Core::UI
