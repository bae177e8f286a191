#pragma once
#include <map>

#include "Ivra.BasePlugin/Form/FormExtension.h"
#include "Ivra.BasePlugin/Form/FormItemViewModelBase.h"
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
  /// Whether somebody just answers, here or elsewhere: no page, no CRM, and no form that follows these.
  static bool IsAnswering() { return ProjectValue::IsAnswering() && !_followsOthers; }
  /// Who answers: another one after each change by a page or the CRM, for all forms.
  static int Person() { return _person; }
  /// What the rule says about the answers in the project.
  bool Allows(const VisibilityCalculator& rule) const;
  /// Whether another visible question has its answer at that key. Those of other forms count only while somebody
  /// answers: what a page or the CRM hides may be the last person's.
  bool IsAskedElsewhere(const QString& valueKey, const FormItemViewModelBase& asking) const;
  void ShowItem(const std::shared_ptr<Core::Item>& item, const QQuickItem* from) {
    Session()->ShowItem(item, ShowSourceOf(from));
  }

 private:
  using Rules = std::vector<const VisibilityCalculator*>;
  struct Place {
    std::shared_ptr<FormItemViewModelBase> Item;
    Rules ShownBy;  // Its own rule and those of the sections around it.
  };

  void OnInitialize() override;
  void OnCleanup() override;

  /// Whether a question has its answer at that key, or a rule asks for it.
  bool isReadHere(const QString& key) const;
  void addContent(const FormElement& container, const Rules& around);
  void leaveAnswersToFormAround();
  void followRules(const QString& changedKey);
  void updateItems(const QString& changedKey);
  bool allow(const Rules& rules) const;
  void updateList();

  static inline int _person = 0;
  static inline bool _followsOthers = false;  // Of all forms: what one hides may hide answers in the next.
  std::shared_ptr<const FormElement> _definition;
  /// Also those of closed forms behind its links, as a kiosk forgets an answer with the last of these.
  std::map<const FormElement*, std::shared_ptr<Common::ProjectValue>> _answers;
  std::vector<Place> _items;
  ViewModelList<FormItemViewModelBase> _visibleItems;
  std::vector<QString> _changes;  // Those of the project's data that the rules have yet to see.
  QString _changedKey;            // The one of them that the items follow just now.
  bool _isFollowing = false;
  bool _hasSize = false;
  bool _keepsSavedSize = false;  // Until the next answer: another screen has other room.
};

}  // namespace Ivra::BasePlugin
