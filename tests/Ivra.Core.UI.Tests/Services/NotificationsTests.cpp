/*
 * Feeds small JSON snippets to NotificationModel::Read and checks two answers of the model:
 * whether its steps make it valid and whether its trigger is due. Both tests build the model
 * through one helper and walk a table whose JSON text doubles as the failure message.
 */
#include <gmock/gmock.h>

#include "Ivra.Core.UI/Services/Notifications/NotificationModel.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Support/ManualClock.h"

namespace Ivra::Testing {
namespace {

using namespace Core::UI;

NotificationModel notification(const QByteArray& members) {
  return NotificationModel::Read(ParseJson('{' + members + '}'));
}

TEST(Notifications, AreValidWhenEveryStepIs) {
  const std::pair<const char*, bool> cases[] = {
      {R"({"type": "InApp", "details": {"Translations": {"en": {"Message": "Hello"}}}})", true},
      {R"({"type": "InApp", "details": {"Translations": {"en": {"OkText": "OK"}}}})", false},
      {R"({"type": "webpopup", "details": {"Source": "https://example.org"}})", true},
      {R"({"type": 1, "details": {"Content": ""}})", false},
      {R"({"type": "WebPopup"})", false},
      {R"({"type": "Toast", "details": {"Content": "x"}})", false},
      {"", true},
  };
  // The empty step leaves "Steps": [], which is valid, while a model without Steps, checked below,
  // is not.
  for (const auto& [step, isValid] : cases)
    EXPECT_EQ(notification(QByteArray(R"("Steps": [)") + step + ']').IsValid(), isValid) << step;
  EXPECT_FALSE(notification("").IsValid());
  // This type throws during reading, whereas "Toast" above is read and merely makes the model
  // invalid.
  EXPECT_THAT([] { notification(R"("Steps": [{"type": "7", "details": {}}])"); },
              testing::ThrowsMessage<JsonException>("Type : 7 is not supported"));
}

TEST(Notifications, AreDueByTheirTrigger) {
  // Dates put the day first: 01/06/2024 has to be 1 June, still ahead of 17 May, as 6 January
  // would already be due.
  const ManualClock clock(QDateTime({2024, 5, 17}, {10, 30}));
  const std::pair<const char*, bool> cases[] = {
      {R"({"type": "Date", "details": {"Date": "17/05/2024"}})", true},
      {R"({"type": "Date", "details": {"Date": "01/06/2024"}})", false},
      {R"({"type": "Recurring", "details": {"Interval": "6d"}})", true},
      {R"({"type": "Recurring", "details": {"Interval": 8}})", false},
      {R"({"type": "Version", "details": {"Version": "999.0", "Mode": "Before"}})", true},
      {R"({"type": "Version", "details": {"Version": "999.0", "Mode": "AfterOrEquals"}})", false},
      {R"({"type": "Version", "details": {"Mode": "Before"}})", false},
      {"null", false},
  };
  for (const auto& [trigger, isDue] : cases) {
    NotificationModel model = notification(QByteArray(R"("Trigger": )") + trigger);
    // With the last answer seven days back, an interval of 6d has passed and one of 8 has not.
    model.LastAnswerDate = clock.Now().addDays(-7);
    EXPECT_EQ(model.IsTriggerabled(), isDue) << trigger;
  }
}

}  // namespace
}  // namespace Ivra::Testing
