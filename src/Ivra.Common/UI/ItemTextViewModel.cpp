#include "Ivra.Common/UI/ItemTextViewModel.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QRegularExpression>
#include <cmath>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::Common {
namespace {

/// The `Length` of the text when somebody began to change it under ink.
constexpr auto LaidOutLengthKey = "laidOutLength";

/// Nobody's hand is there sooner after a letter: then a neighbour has taken the note.
constexpr Milliseconds TimeToReachSideBar = 500ms;

}  // namespace

std::shared_ptr<ItemTextViewModel> ItemTextViewModel::Create(const std::shared_ptr<IWorkspaceItemInstance>& instance,
                                                             QString preset) {
  const auto text = MakeShared<ItemTextViewModel>();
  text->_preset = std::move(preset);
  text->Initialize(instance);
  return text;
}

void ItemTextViewModel::OnInitialize() {
  OnDataChanged(ItemDataKeys::Text, [this] { read(); });
  read();
  QCoreApplication::instance()->installEventFilter(this);
}

void ItemTextViewModel::OnCleanup() { QCoreApplication::instance()->removeEventFilter(this); }

void ItemTextViewModel::read() {
  const MetadataContainer& data = Instance().Data();
  const QString stored = data.GetValue(ItemDataKeys::Text, "");
  SetText(stored.isEmpty() ? _preset : stored);
  static const QRegularExpression wide(R"([\x{1100}-\x{11ff}\x{2e80}-\x{d7ff}\x{f900}-\x{faff}\x{ff00}-\x{ff60}])");
  SetLength(static_cast<int>(Text().size() + Text().count(wide)));
  // In steps from the first length, so that a wrong paste that is taken back finds the former lines.
  const double first = data.GetValue(LaidOutLengthKey, 0);
  SetLaidOutLength(first > 0 ? qRound(first * std::exp2(std::trunc(2 * std::log2(Length() / first)) / 2)) : Length());
}

void ItemTextViewModel::Edit(const QString& text) {
  _typedAt = Clock::Current().Elapsed();
  _preset.clear();
  MetadataContainer& data = Instance().Data();
  const int first = data.GetValue(LaidOutLengthKey, 0);
  const bool hasInk = Instance().Instance()->HasAnnotation();
  data.ChangeValue(LaidOutLengthKey, hasInk ? Json(first ? first : Length()) : Json());
  data.ChangeValue(ItemDataKeys::Text, text);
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
  if (!_typedOn) return;
  const bool isTyping = Clock::Current().Elapsed() - _typedOn->_typedAt < TimeToReachSideBar;
  if (pad ? pad == &_typedOn->Instance() : !isTyping) _next = next;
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
