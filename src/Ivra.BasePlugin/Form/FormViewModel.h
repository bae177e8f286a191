#pragma once
#include <map>

#include "Ivra.BasePlugin/Form/FormExtension.h"
#include "Ivra.BasePlugin/Form/OpenForms.h"
#include "Ivra.Common/Data/ProjectValue.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"
#include "Ivra.Sdk/Items/IPendingInput.h"

namespace Ivra::BasePlugin {

/// A form on the board: it shows the questions that their rules allow, and grows with them.
class FormViewModel : public Ivra::Common::ItemViewModelBase, public Sdk::IPendingInput {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  /// What is shown now, in the order of the definition.
  IVRA_LIST(visibleItems)
  IVRA_READONLY_PROPERTY(QString, Name, name)
  IVRA_READONLY_PROPERTY(bool, DarkTheme, darkTheme)
  /// Behind everything, opaque.
  IVRA_READONLY_PROPERTY(QColor, BackgroundColor, backgroundColor)
  /// Of the form's name.
  IVRA_READONLY_PROPERTY(QColor, TitleColor, titleColor)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Background, background)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Header, header)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Footer, footer)

 public:
  /// Fits the item to the page: `height` is what the content needs, for a page of that width. Called by the view when
  /// the content changes, never when somebody zooms the item. `room` is the height of the `ItemView`'s.
  Q_INVOKABLE void FitContent(double width, double height, double room);
  /// Stores what is being typed. Called when a blank place of the form is touched.
  Q_INVOKABLE void StorePendingInput(const QString& key = {}, Milliseconds tap = Milliseconds::max()) override;

  // For the form's items.

  /// Null on the standby screen.
  std::shared_ptr<IProject> Project() const { return Instance().Project(); }
  /// Lives as long as the form.
  Common::ProjectValue& AnswerTo(const FormElement& question);
  /// An instance that is only drawn for an export changes nothing.
  bool StoresAnswers() const { return !Instance().RenderOnly(); }
  /// What the rule says about the answers in the project.
  bool Allows(const VisibilityCalculator& rule) const;
  /// With the project's others.
  const OpenForms& AllForms() const { return *_openForms; }
  /// Shows the visible items, and no others.
  void ListItems();
  void ShowItem(const std::shared_ptr<Core::Item>& item, const QQuickItem* from) {
    Session()->ShowItem(item, ShowSourceOf(from));
  }

 private:
  using Rules = std::vector<const VisibilityCalculator*>;

  void OnInitialize() override;
  void OnCleanup() override;

  void addContent(const FormElement& container, const Rules& around);
  void leaveAnswersToFormAround();

  std::shared_ptr<const FormElement> _definition;
  /// Also those of closed forms behind its links, as a kiosk forgets an answer with the last of these.
  std::map<const FormElement*, std::shared_ptr<Common::ProjectValue>> _answers;
  OpenForms::Items _items;
  ViewModelList<FormItemViewModelBase> _visibleItems;
  std::shared_ptr<OpenForms> _openForms = std::make_shared<OpenForms>();
  bool _hasSize = false;
  bool _keepsSavedSize = false;  // Until the next answer: another screen has other room.
};

}  // namespace Ivra::BasePlugin
