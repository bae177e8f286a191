#pragma once
#include "Ivra.Framework/Core/Async/AsyncLazy.h"
#include "Ivra.Sdk/Items/UniverseSelectorExtensionInfo.h"
#include "Ivra.Sdk/Universes/ISourceViewModel.h"

namespace Ivra::Core {

/// Binds one selector document to the plug-in that reads it and to the source whose universes it opens.
class UniverseSelector : public std::enable_shared_from_this<UniverseSelector> {
 public:
  /// If the plug-in fails, that is logged and the selector has no extension.
  void Setup(std::weak_ptr<const Sdk::ISourceViewModel> source,
             std::shared_ptr<const Sdk::UniverseSelectorExtensionInfo> kind, std::shared_ptr<Core::Resource> document);

  const std::shared_ptr<Core::Resource>& Resource() const { return _document; }
  const std::shared_ptr<Sdk::IUniverseSelectorExtension>& Extension() const { return _extension; }
  Framework::Theme Theme() const;

  /// Lets the extension read the document, once. Its failure stays, as does the lack of an extension.
  Task<> EnsureInitializedAsync() { return _initializer.EnsureInitializedAsync(); }

  struct View {
    QString Address;
    std::shared_ptr<QObject> ViewModel;
  };
  /// With a new view-model, which knows this selector. Fails without an extension.
  View GetExtensionView();

  /// The entry of the universe that a link in the document names: "Sales", "./sales". Null where there is none.
  std::shared_ptr<Sdk::ISourceUniverseActionViewModel> GetSourceUniverseActionViewModel(const QString& link) const;

 private:
  Task<> prepareAsync();
  void requireExtension() const;

  std::weak_ptr<const Sdk::ISourceViewModel> _source;
  std::shared_ptr<const Sdk::UniverseSelectorExtensionInfo> _kind;
  std::shared_ptr<Core::Resource> _document;
  std::shared_ptr<Sdk::IUniverseSelectorExtension> _extension;
  AsyncInitializer _initializer{[this] { return prepareAsync(); }};
};

}  // namespace Ivra::Core

namespace Ivra {
using Core::UniverseSelector;
}
