#pragma once
#include "Ivra.BasePlugin/Calculator/Calculator.h"
#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::BasePlugin {

/// Begins empty each time it is shown.
class CalculatorViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  IVRA_READONLY_PROPERTY(QString, DisplayedNumber, displayedNumber)
  Q_PROPERTY(QString decimalSeparator READ DecimalSeparator CONSTANT)
  IVRA_COMMAND(AddDigitCommand, addDigitCommand)
  IVRA_COMMAND(AddDecimalPointCommand, addDecimalPointCommand)
  /// Its parameter is a `CalculatorOperation`: 1 adds, 2 subtracts, 3 multiplies, 4 divides.
  IVRA_COMMAND(ChangeOperationCommand, changeOperationCommand)
  IVRA_COMMAND(CalculateCommand, calculateCommand)
  IVRA_COMMAND(UndoCommand, undoCommand)
  IVRA_COMMAND(ResetCommand, resetCommand)

 public:
  QString DecimalSeparator() const { return _calculator.DecimalSeparator(); }

 private:
  void OnInitialize() override { SetDisplayedNumber(_calculator.DisplayedNumber()); }
  void press(const std::function<void()>& key);

  Calculator _calculator{Res::GetCurrentCulture()};
};

}  // namespace Ivra::BasePlugin
