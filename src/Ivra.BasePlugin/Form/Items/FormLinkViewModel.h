#pragma once
#include "Ivra.BasePlugin/Form/FormItemViewModelBase.h"
#include "Ivra.BasePlugin/Form/Items/FormLabelViewModel.h"
#include "Ivra.Common/UI/ItemLinkViewModel.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::BasePlugin {

/// Opens another item, a further form as a rule, and shows what was answered there.
class FormLinkViewModel : public Ivra::BasePlugin::FormItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")
  Q_PROPERTY(QString name READ Name CONSTANT)
  Q_PROPERTY(bool hasItem READ HasItem CONSTANT)
  Q_PROPERTY(Ivra::Common::ItemLinkViewModel* link READ Link CONSTANT)
  IVRA_LIST(labels)

 public:
  FormLinkViewModel(const FormElement& element, FormViewModel& form);
  void Initialize();

  /// The link shows its text as its name, and has no title.
  QString Text() const override { return {}; }
  QString Name() const;
  bool HasItem() const { return Model().SourceItem != nullptr; }
  Common::ItemLinkViewModel* Link() const { return _link.get(); }

  /// The item grows out of that element of the view.
  Q_INVOKABLE void Show(QQuickItem* from);
  void OnHidden() override;
  void Cleanup() override;

 private:
  std::shared_ptr<Common::ItemLinkViewModel> _link = MakeShared<Common::ItemLinkViewModel>();
  ViewModelList<FormLabelViewModel> _labels;
};

}  // namespace Ivra::BasePlugin
