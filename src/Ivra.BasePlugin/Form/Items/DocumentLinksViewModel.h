#pragma once
#include "Ivra.BasePlugin/Form/FormItemViewModelBase.h"
#include "Ivra.Common/UI/ItemLinkViewModel.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::BasePlugin {

/// One document that a form offers.
class DocumentLinkViewModel : public Ivra::Common::ItemLinkViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")
  Q_PROPERTY(bool compact READ Compact CONSTANT)
  /// A document without an icon of its kind counts as a folder, of so many items.
  IVRA_READONLY_PROPERTY(bool, IsFolder, isFolder)
  IVRA_READONLY_PROPERTY(int, ContentNumber, contentNumber)

 public:
  DocumentLinkViewModel(const FormElement& entry, FormViewModel& form) : _entry(entry), _form(form) {}

  bool Compact() const { return _entry.Compact; }
  /// The document grows out of that element of the view.
  Q_INVOKABLE void Show(QQuickItem* from);

 private:
  void Present(const Core::Item& item) override;

  const FormElement& _entry;
  FormViewModel& _form;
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

 private:
  ViewModelList<DocumentLinkViewModel> _documents;
};

}  // namespace Ivra::BasePlugin
