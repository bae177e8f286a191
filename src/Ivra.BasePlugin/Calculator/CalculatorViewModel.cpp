#include "Ivra.BasePlugin/Calculator/CalculatorViewModel.h"

namespace Ivra::BasePlugin {

void CalculatorViewModel::press(const std::function<void()>& key) {
  key();
  SetDisplayedNumber(_calculator.DisplayedNumber());
}

RelayCommand* CalculatorViewModel::AddDigitCommand() {
  return GetCheckCommand<QString>("AddDigit",
                                  [this](const QString& digit) { press([&] { _calculator.AddDigit(digit); }); });
}

RelayCommand* CalculatorViewModel::AddDecimalPointCommand() {
  return GetCheckCommand("AddDecimalPoint", [this] { press([&] { _calculator.AddDecimalPoint(); }); });
}

RelayCommand* CalculatorViewModel::ChangeOperationCommand() {
  return GetCheckCommand<int>("ChangeOperation", [this](int operation) {
    press([&] { _calculator.ChangeOperation(static_cast<CalculatorOperation>(operation)); });
  });
}

RelayCommand* CalculatorViewModel::CalculateCommand() {
  return GetCheckCommand("Calculate", [this] { press([&] { _calculator.Calculate(); }); });
}

RelayCommand* CalculatorViewModel::UndoCommand() {
  return GetCheckCommand("Undo", [this] { press([&] { _calculator.Undo(); }); });
}

RelayCommand* CalculatorViewModel::ResetCommand() {
  return GetCheckCommand("Reset", [this] { press([&] { _calculator.Reset(); }); });
}

}  // namespace Ivra::BasePlugin
