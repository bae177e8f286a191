#pragma once
#include "Ivra.BasePlugin/Common/DocumentTileViewModel.h"
#include "Ivra.BasePlugin/Form/FormItemViewModelBase.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::BasePlugin {

/// One document that a form offers.
class DocumentLinkViewModel : public Ivra::BasePlugin::DocumentTileViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")
  Q_PROPERTY(bool compact READ Compact CONSTANT)

 public:
  explicit DocumentLinkViewModel(const FormElement& entry) : DocumentTileViewModel(entry.SourceItem), _entry(entry) {}

  bool Compact() const { return _entry.Compact; }

 private:
  void Present(const Core::Item& item) override;

  const FormElement& _entry;
};

/// Documents to open, as tiles.
class DocumentLinksViewModel : public Ivra::BasePlugin::FormItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")
  IVRA_LIST(documents)

 public:
  using FormItemViewModelBase::FormItemViewModelBase;
  void Initialize();
  /// Opens one of `documents`. It grows out of that element of the view.
  Q_INVOKABLE void Show(Ivra::BasePlugin::DocumentLinkViewModel* document, QQuickItem* from);

 private:
  ViewModelList<DocumentLinkViewModel> _documents;
};

}  // namespace Ivra::BasePlugin
