#pragma once
#include <QtQml/qqmlregistration.h>
#include <QString>

namespace Ivra::Core {
class Item;
}

namespace Ivra::BasePlugin {

/// What both simulators have in common as items.
void SetUpSimulator(Core::Item& item);

/// One of a simulator's figures, as its slider shows it.
struct SimulatorInput {
  Q_GADGET
  QML_ANONYMOUS
  Q_PROPERTY(double value MEMBER Value)
  Q_PROPERTY(double minimum MEMBER Minimum)
  Q_PROPERTY(double maximum MEMBER Maximum)
  Q_PROPERTY(double step MEMBER Step)
  Q_PROPERTY(QString text MEMBER Text)

 public:
  double Value = 0;
  double Minimum = 0;
  double Maximum = 0;
  double Step = 0;
  QString Text;
};

/// How many of a slider's units make 100 %: rates are moved in hundredths of a percent.
constexpr double RateUnits = 10'000;

}  // namespace Ivra::BasePlugin
