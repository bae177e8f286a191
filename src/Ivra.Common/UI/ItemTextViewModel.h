#pragma once
#include <QPointer>

#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Sdk/Board/IInteractionManager.h"

namespace Ivra::Common {

/// The text that is typed on an item, kept in its instance's "text". Ctrl+T begins it on the item touched last.
class ItemTextViewModel : public Ivra::Common::ItemViewModelBase, public Sdk::ITextInput {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("")
  IVRA_READONLY_PROPERTY(QString, Text, text)
  /// In Latin letters. Chinese, Japanese and Korean ones are as wide as two.
  IVRA_READONLY_PROPERTY(int, Length, length)
  /// The length for which a sheet's lines are made. A text that is changed under ink keeps its own, or the ink would
  /// lie on other words, until it has 1.4 times the length or is that much shorter.
  IVRA_READONLY_PROPERTY(int, LaidOutLength, laidOutLength)

 public:
  /// Whoever calls this has to call `Cleanup` in the end. `preset` is shown in place of an empty text until somebody
  /// types.
  static std::shared_ptr<ItemTextViewModel> Create(const std::shared_ptr<IWorkspaceItemInstance>& instance,
                                                   QString preset = {});

  /// Whoever types on an item goes on there once it is on the board, if it is a note: with `pad`, only from that item,
  /// and else only after a pause, in which they may have taken it from a side bar.
  static void GoOnWith(const std::shared_ptr<IWorkspaceItemInstance>& next, const IWorkspaceItemInstance* pad = {});

  // Called by the text box in the view.
  Q_INVOKABLE void Edit(const QString& text);
  Q_INVOKABLE void OnFocusChanged(bool isFocused);
  Q_INVOKABLE void OnMade();

  void GetFocus() override { Q_EMIT focusRequested(true); }
  void ReleaseFocus() override { Q_EMIT focusRequested(false); }
  Q_SIGNAL void focusRequested(bool isWanted);

 private:
  void OnInitialize() override;
  void OnCleanup() override;
  bool eventFilter(QObject* receiver, QEvent* event) override;
  void read();
  void takeOverTyping();

  QString _preset;
  Milliseconds _typedAt{};

  // All people share one keyboard.
  static inline QPointer<ItemTextViewModel> _typedOn;
  static inline std::weak_ptr<IWorkspaceItemInstance> _next;
};

}  // namespace Ivra::Common
