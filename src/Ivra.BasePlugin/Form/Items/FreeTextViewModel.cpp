#include "Ivra.BasePlugin/Form/Items/FreeTextViewModel.h"

namespace Ivra::BasePlugin {

double FreeTextViewModel::MinHeight() const {
  constexpr qint64 mostLines = 40;  // A page is no higher.
  const qint64 lines = Model().Integer("minlines").value_or(MultiLine() ? 2 : 0);
  return static_cast<double>(std::clamp<qint64>(lines, 0, mostLines) * 20 + 12);
}

void FreeTextViewModel::ReadAnswer() { SetValue(Answer<QString>().value_or("")); }

void FreeTextViewModel::Type(const QString& text) {
  OnTyped();
  SetValue(text);
  // A power cut must not take all that stands in a field until it is left. An emptied one would hide other questions.
  if (!_storing.IsRunning())
    _storing.Start(5s, [this] {
      if (!Value().isEmpty()) StoreInput();
    });
}

}  // namespace Ivra::BasePlugin
