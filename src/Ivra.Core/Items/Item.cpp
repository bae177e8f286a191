#include "Ivra.Core/Items/Item.h"

#include "Ivra.Core/Items/EmptyItemExtension.h"
#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/IIvraCloudItem.h"

// What an item is. How it is loaded and prepared: ItemPreparation.cpp.
namespace Ivra::Core {
namespace {

constexpr Logger logger{"Item"};

constexpr QStringView PublicWebUrlKey = u"publicWebUrl";

/// The switch that a toolbox folder of that name turns on for its items.
QString ToolboxDefaultOf(const QString& folderName) {
  if (folderName == u"notes") return "canStick";
  if (folderName == u"papers") return "canWrite";
  return {};
}

}  // namespace

Item::Item() : _metadata(std::make_unique<ItemMetadataContainer>(*this)) {}

Item::Item(const MetadataFactory& createMetadata) { _metadata = createMetadata(*this); }

Item::~Item() = default;

void Item::Setup(ItemSetup setup) {
  Q_ASSERT(_state == ItemState::None);
  _id = std::move(setup.Id);
  _extensionInfo = setup.ExtensionInfo ? std::move(setup.ExtensionInfo) : UnknownItemKind();
  _source = std::move(setup.Source);
  _loader = std::move(setup.Loader);
  _parent = setup.Parent;
  _resource = std::move(setup.Resource);
  _state = ItemState::Setup;

  setUpExtension();
  if (_resource) inheritFromStore();
  _metadata->Modified = false;
}

void Item::setUpExtension() {
  try {
    if (!_extensionInfo->CreateExtension)
      throw InvalidOperationException(QString("The item kind %1 has no extension.").arg(TypeId()));
    _extension = _extensionInfo->CreateExtension();
    _extension->_item = weak_from_this();
    _extension->Setup(*this);
  } catch (const std::exception&) {
    logger.Error("error during setup " + ToString(), std::current_exception());
    OnError(MessageOf(std::current_exception()));
  }
}

void Item::inheritFromStore() {
  if (const auto parent = _resource->InToolbox ? Parent() : nullptr)
    if (const QString key = ToolboxDefaultOf(parent->Name()); !key.isEmpty())
      _metadata->Merge(MetadataContainer(JsonObject{{key, "true"}}), /*override=*/false);

  if (const auto* cloudItem = dynamic_cast<const IIvraCloudItem*>(_resource->StoreItem.get())) {
    const QVariantMap stored = cloudItem->Metadata();
    MetadataContainer::Entries entries;
    for (const auto& [key, value] : stored.asKeyValueRange())
      if (value.typeId() != QMetaType::QByteArray) entries.emplace_back(key, value.toString());
    _metadata->AddInitialValues(entries);
  }
}

void Item::SetResource(const QString& id, std::shared_ptr<Core::Resource> resource) {
  if (!id.isEmpty()) _id = id;
  if (resource) _resource = std::move(resource);
}

void Item::OnError(const QString& message) {
  _state = ItemState::Error;
  _errorDescription = message;
}

QString Item::Name() const {
  if (_name) return *_name;
  return _metadata->GetValue(DefaultMetadata::Name, _resource ? _resource->FriendlyName : QString());
}

QString Item::Subname() const { return _metadata->GetValue<QString>(DefaultMetadata::Subname); }

bool Item::IsVisible() const {
  if (TypeId() == QLatin1String(Sdk::CoreItemExtensionInfos::Hidden)) return false;
  if (_resource && (_resource->IsShadow || IsSteering(_resource->StoreName + _resource->StoreExtension))) return false;
  return !_metadata->GetValue<bool>(DefaultMetadata::Hidden);
}

ItemRelativeOrigin Item::RelativeOrigin() const {
  const auto source = _source.lock();
  return source ? source->Origin() : ItemRelativeOrigin();
}

QString Item::ToString() const { return QString("%1 '%2'").arg(TypeName(), Name()); }

MetadataContainer& Item::Data() const {
  if (!_data) _data = std::make_unique<MetadataContainer>();
  return *_data;
}

const ItemMetadataContainer* Item::ParentMetadata() const {
  const auto parent = Parent();
  return parent ? &parent->Metadata() : nullptr;
}

QUrl Item::PublicWebUrl() const { return _metadata->GetValue<QUrl>(PublicWebUrlKey); }

void Item::SetPublicWebUrl(const QUrl& url) {
  _metadata->SetValue(PublicWebUrlKey, url.isEmpty() ? Json() : ToJson(url));
}

bool Item::CanExport() const {
  return !IsExportDisabled(*this) && !IsSticker() && (CanExportAsFile || !PublicWebUrl().isEmpty());
}

const Sdk::ItemExtensionInfo& Item::ExtensionInfo() const {
  return *(_extensionInfo ? _extensionInfo : UnknownItemKind());
}

QString Item::TypeId() const {
  return _extensionInfo && !_extensionInfo->Id.isEmpty() ? _extensionInfo->Id : QStringLiteral("Item");
}

QString Item::TypeName() const {
  return ExtensionInfo().ItemTypeName.isEmpty() ? TypeId() : ExtensionInfo().ItemTypeName;
}

Item::List Item::VisibleContent() const { return ToVector(_content | std::views::filter(&Item::IsVisible)); }

Item::List Item::AllContentItems() const {
  return AllItems(*this, [](const Item& item) { return item.Content().Snapshot(); });
}

void Item::ClearContent() {
  if (!ContentHandledByExtension)
    throw InvalidOperationException("Clear content is only allowed if content is handled by extension");
  clearTree();
}

void Item::clearTree() {
  for (const auto& child : _content.Snapshot()) child->clearTree();
  _content.Clear();
}

std::shared_ptr<Item> Item::TryFindRelativeItem(const QString& path, bool lookEverywhere) const {
  const auto source = _source.lock();
  return source && !path.isEmpty() ? source->TryFindRelativeItem(*this, path, lookEverywhere) : nullptr;
}

Theme Item::Theme() const {
  if (!_theme)
    if (const std::optional<QColor> color = ColorHelper::Parse(themeText()))
      _theme = std::make_unique<Framework::Theme>(*color, /*keepLightness=*/true);
  if (_theme) return *_theme;
  const auto parent = Parent();
  return parent ? parent->Theme() : Framework::Theme::Default();
}

QString Item::themeText() const {
  if (auto text = _metadata->TryGetValue<QString>(DefaultMetadata::ThemeColor)) return *text;
  const auto parent = Parent();
  return parent ? parent->themeText() : QString();
}

QString Item::ExtensionIcon() const {
  const QString own = _extension ? _extension->ExtensionIcon() : QString();
  return own.isEmpty() ? ExtensionInfo().Icon : own;
}

std::shared_ptr<ImageInfo> Item::Preview() const {
  if (_preview) return _preview;
  const auto child = std::ranges::find_if(_content, &Item::IsVisible);
  return child == _content.end() ? nullptr : (*child)->Preview();
}

}  // namespace Ivra::Core
