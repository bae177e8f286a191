#include "Ivra.Common/UI/ItemTextViewModel.h"

#include <QCoreApplication>
#include <QKeyEvent>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::Common {
namespace {

constexpr char lengthKey[] = "laidOutLength";

}  // namespace

std::shared_ptr<ItemTextViewModel> ItemTextViewModel::Create(const std::shared_ptr<IWorkspaceItemInstance>& instance,
                                                             QString preset) {
  const auto text = MakeShared<ItemTextViewModel>();
  text->_preset = std::move(preset);
  text->Initialize(instance);
  return text;
}

void ItemTextViewModel::OnInitialize() {
  const auto read = [this] {
    const QString stored = Instance().Data().GetValue(ItemDataKeys::Text, "");
    SetText(stored.isEmpty() ? _preset : stored);
  };
  const auto readLength = [this] { SetLaidOutLength(Instance().Data().GetValue(lengthKey, 0)); };
  OnDataChanged(ItemDataKeys::Text, read);
  OnDataChanged(lengthKey, readLength);
  read();
  readLength();
  QCoreApplication::instance()->installEventFilter(this);
}

void ItemTextViewModel::OnCleanup() { QCoreApplication::instance()->removeEventFilter(this); }

void ItemTextViewModel::Edit(const QString& text, int laidOutLength) {
  _preset.clear();
  Instance().Data().ChangeValue(lengthKey, Instance().Instance()->HasAnnotation() ? Json(laidOutLength) : Json());
  Instance().Data().ChangeValue(ItemDataKeys::Text, text);
}

void ItemTextViewModel::OnFocusChanged(bool isFocused) {
  if (isFocused)
    _typedOn = this;
  else if (_typedOn == this)
    _typedOn.clear();
  const auto interaction = Instance().Interaction();
  if (!interaction) return;
  if (!isFocused)
    interaction->StopTextInput();
  else if (!Instance().InteractionState().IsTextInput)
    interaction->StartTextInput(SharedFrom(this));
}

void ItemTextViewModel::OnMade() {  // The box is on the board a turn later.
  QMetaObject::invokeMethod(this, &ItemTextViewModel::takeOverTyping, Qt::QueuedConnection);
}

void ItemTextViewModel::GoOnWith(const std::shared_ptr<IWorkspaceItemInstance>& next,
                                 const IWorkspaceItemInstance* pad) {
  if (_typedOn && (!pad || pad == &_typedOn->Instance())) _next = next;
}

void ItemTextViewModel::takeOverTyping() {
  const bool isNote = Instance().CanStick() && !Instance().Item()->IsSticker();
  if (_next.lock() == SharedInstance() && isNote && _typedOn && Instance().Interaction())
    Instance().Interaction()->StartTextInput(SharedFrom(this));
}

bool ItemTextViewModel::eventFilter(QObject* receiver, QEvent* event) {
  if (event->type() != QEvent::KeyPress || !receiver->isWindowType()) return false;
  const bool isShortcut = static_cast<QKeyEvent*>(event)->keyCombination() == (Qt::CTRL | Qt::Key_T);
  if (!isShortcut || _typedOn == this || !Instance().IsLastTouched() || !Instance().Interaction()) return false;
  Instance().Interaction()->StartTextInput(SharedFrom(this));
  return true;
}

}  // namespace Ivra::Common
