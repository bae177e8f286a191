#include <gtest/gtest.h>

#include "Ivra.BasePlugin/Calculator/Calculator.h"
#include "Ivra.BasePlugin/Calculator/CalculatorPlugin.h"
#include "Support/Board/OpenBoard.h"

namespace Ivra::Testing {
namespace {

using namespace BasePlugin;

/// "<" takes a character back, and "C" clears.
QString Press(const QString& keys, const char* culture = "en-US") {
  Calculator calculator{QLocale(culture)};
  const QString operations = "=+-*/";
  for (const QChar key : keys) {
    if (const qsizetype operation = operations.indexOf(key); operation >= 0)
      calculator.ChangeOperation(static_cast<CalculatorOperation>(operation));
    else if (key == '.')
      calculator.AddDecimalPoint();
    else if (key == '<')
      calculator.Undo();
    else if (key == 'C')
      calculator.Reset();
    else
      calculator.AddDigit(key);
  }
  return calculator.DisplayedNumber();
}

TEST(Calculator, ShowsWhatPeopleExpect) {
  const struct {
    const char* Keys;
    const char* Shown;
  } cases[] = {
      {"2+3*4=", "20"},
      {"7/0=", "7"},
      {"5-5=3+4=", "7"},
      {"6*/2=", "3"},  // An operation without a number in between replaces the last one,
      {"6*=", "6"},    // and is dropped at the end.
      {"2+3=.5+1=", "1.5"},
      {"2+3=4", "4"},
      {"2+3=*4=", "20"},
      {".=", "0"},
      {"1..2<", "1."},
      {"1+2C", "0"},
      {".1+.2=", "0.3"},
      {"4.35*100=", "435"},
      {"1234.56-1234.5=", "0.06"},
      {"1000000.1-1000000-.1=", "0"},
      {"1234567890123456-1234567890123450=", "6"},
      {"0*5-0=", "0"},
      {"1/3=", "0.333333333333333"},
      {"1234567", "1,234,567"},
      {"1234.5", "1,234.5"},
      {".5678", ".5678"},
      {"5-123456=", "-123,451"},
      {"12345678901234567.8", "1,234,567,890,123,456"},
      {"1234567890123456=", "1,234,567,890,123,456"},
      {"9999999999*9999999999=", "9.999999998E+19"},
  };
  for (const auto& c : cases) EXPECT_EQ(Press(c.Keys), c.Shown) << c.Keys;
  EXPECT_EQ(Press("1234.5*2=", "fr-FR"), QStringLiteral("2\u202F469"));
  EXPECT_EQ(Press("1234.5", "fr-FR"), QStringLiteral("1\u202F234,5"));
}

TEST(Calculator, RoundsOnlyWhatItShows) {
  Calculator calculator{QLocale("en-US")};
  for (const char* number : {"1", "2"}) {
    calculator.AddDecimalPoint();
    calculator.AddDigit(number);
    calculator.ChangeOperation(CalculatorOperation::add);
  }
  EXPECT_EQ(calculator.DisplayedNumber(), "0.3");
  EXPECT_EQ(calculator.Result(), 0.1 + 0.2);
  EXPECT_NE(calculator.Result(), 0.3);
}

TEST(CalculatorItem, CalculatesUnderFingers) {
  OpenBoard board;
  board.Project.Register<CalculatorPlugin>();
  board.Project.Write("Sums.calculator/_meta.json", "{}");
  board.Show("Sums.calculator", {{400, 400}, {438, 600}});
  board.Rest();
  for (const char* key : {"1", "2", ".", "5", "×", "4", "="}) board.Hands.Tap(key);
  EXPECT_EQ(board.Hands.Property("result", "text"), "50");
  board.Hands.SavePicture("calculator");
}

}  // namespace
}  // namespace Ivra::Testing
