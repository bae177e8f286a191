#include "Ivra.Core/Universes/UniverseSelector.h"

#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/FindByName.h"

namespace Ivra::Core {
namespace {

constexpr Logger logger{"UniverseSelector"};

}  // namespace

void UniverseSelector::Setup(std::weak_ptr<const Sdk::ISourceViewModel> source,
                             std::shared_ptr<const Sdk::UniverseSelectorExtensionInfo> kind,
                             std::shared_ptr<Core::Resource> document) {
  _source = std::move(source);
  _kind = std::move(kind);
  _document = std::move(document);
  try {
    if (!_kind || !_kind->CreateExtension) throw NotSupportedException("No plug-in reads such a document.");
    auto extension = _kind->CreateExtension();
    extension->Setup(_document);
    _extension = std::move(extension);
  } catch (const std::exception&) {
    logger.Error("error during setup " + _document->StoreItem->Path().ToString(), std::current_exception());
  }
}

Theme UniverseSelector::Theme() const {
  const auto source = _source.lock();
  return source ? source->SourceTheme() : Framework::Theme::Default();
}

Task<> UniverseSelector::prepareAsync() {
  const auto self = shared_from_this();
  requireExtension();
  co_await _extension->PrepareAsync();
}

UniverseSelector::View UniverseSelector::GetExtensionView() {
  requireExtension();
  View view{_kind->View.Address.toString(), _kind->View.CreateViewModel()};
  dynamic_cast<Sdk::IUniverseSelectorView&>(*view.ViewModel).Initialize(shared_from_this());
  return view;
}

void UniverseSelector::requireExtension() const {
  if (!_extension) throw InvalidOperationException("The universe selector could not be set up.");
}

std::shared_ptr<Sdk::ISourceUniverseActionViewModel> UniverseSelector::GetSourceUniverseActionViewModel(
    const QString& link) const {
  QString name = link.trimmed();
  while (name.startsWith(u'.') || name.startsWith(u'/')) name.remove(0, 1);
  const auto source = _source.lock();
  if (!source) return nullptr;
  const auto entries = source->UniverseEntries();
  const auto found = Framework::FindByName(entries, name, [](const auto& entry) { return entry->UniverseName(); });
  return found == entries.end() ? nullptr : *found;
}

}  // namespace Ivra::Core
