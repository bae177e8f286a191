/*
 * Checks single values that forms and quizzes keep in a shared metadata container. A ProjectValue
 * reads and writes one key, stores a readable text beside the value when given one, and reports
 * changes made by others. The tests compare the container's whole JSON where leftovers matter.
 */
#include <gtest/gtest.h>

#include "Ivra.Common/Data/ProjectValue.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Sdk/Settings/Settings.h"
#include "Support/Project/OneSetting.h"

namespace Ivra::Testing {
namespace {

struct ProjectValues : testing::Test {
  const std::shared_ptr<MetadataContainer> Data = std::make_shared<MetadataContainer>();
};

TEST_F(ProjectValues, AreStoredWithTheTextForReportsAndOnlyWhereSomethingDiffers) {
  // The key is stored in small letters, so "City" appears as "city" below.
  ProjectValue city(Data, "City");
  city.Set("ly", "Lyon");
  EXPECT_EQ(Data->GetInternalStore(), (JsonObject{{"city", JsonObject{{"value", "ly"}, {"valueString", "Lyon"}}}}));
  EXPECT_EQ(city.Get<QString>(), "ly");

  // Cleared by hand, so that it shows whether setting equal content writes anything.
  Data->Modified = false;
  city.Set("ly", "Lyon");
  EXPECT_FALSE(Data->Modified);

  city.Set(JsonArray{"ly", "pa"}, "Lyon,Paris");
  city.Set(JsonArray{"pa"}, "Paris");
  EXPECT_EQ(city.Get<QStringList>(), QStringList{"pa"}) << "a list is replaced, never joined with the old one";

  city.Set(7);
  EXPECT_EQ(Data->GetInternalStore(), (JsonObject{{"city", 7}})) << "the text of an older value must not stay";

  // Having no value is an answer of its own, stored with "-" as its text; an empty string, further
  // below, removes the entry altogether.
  city.SetNoValue();
  EXPECT_EQ(Data->GetValue("city.valueString", ""), "-");
  EXPECT_TRUE(city.HasNoValue());
  city.Set("pa");
  EXPECT_FALSE(city.HasNoValue());

  city.Set("");
  EXPECT_TRUE(Data->IsEmpty());
}

TEST_F(ProjectValues, LeaveTheirNeighboursAlone) {
  // "crm" is only the parent of "crm.name" here, so it has no value. Setting it puts value and
  // text beside the name, and removing it takes away just those two.
  Data->SetValue("crm.name", "Ada");
  ProjectValue crm(Data, "crm");
  EXPECT_EQ(crm.Get<QString>(), std::nullopt);
  crm.Set(JsonArray{"a"}, "A");
  EXPECT_EQ(Data->GetValue("crm.name", ""), "Ada");
  crm.Remove();
  EXPECT_EQ(Data->GetInternalStore(), (JsonObject{{"crm", JsonObject{{"name", "Ada"}}}}));
}

TEST_F(ProjectValues, FollowWhatOthersWrite) {
  // The cases run in this order on the same data, so each starts from what the one before left
  // behind.
  const struct {
    const char* Why;
    std::function<void(MetadataContainer&)> Write;
    bool IsHeard;
  } cases[] = {
      {"another letter case", [](auto& data) { data.SetValue("CRM.Name", "Bob"); }, true},
      {"the parent", [](auto& data) { data.SetValue("crm", JsonObject{{"name", "Cleo"}}); }, true},
      {"the text for reports", [](auto& data) { data.SetValue("crm.name.valueString", "Ms Cleo"); }, true},
      {"everything",
       [](auto& data) {
         // The two calls together must be heard as one change.
         data.AddInitialValue("crm.name", "Dora");
         data.Invalidate();
       },
       true},
      {"removed", [](auto& data) { data.Remove("crm"); }, true},
      {"a neighbour", [](auto& data) { data.SetValue("crm.names", "Eve"); }, false},
      {"nothing new", [](auto& data) { data.Invalidate(); }, false},
  };
  ProjectValue name(Data, "crm.name");
  int changes = 0;
  const Subscription listening = name.Changed.Subscribe([&] { ++changes; });
  // Gives the first case something to change and shows that the writer does not hear itself.
  name.Set("Ada");
  EXPECT_EQ(changes, 0) << "one's own writes are no news";
  for (const auto& c : cases) {
    changes = 0;
    c.Write(*Data);
    EXPECT_EQ(changes, c.IsHeard ? 1 : 0) << c.Why;
    EXPECT_EQ(name.Get<QString>().value_or(""), Data->GetValue("crm.name", "")) << c.Why;
  }
}

TEST_F(ProjectValues, WithoutAUsableKeyStayWithTheirOwner) {
  Data->SetValue("kept", 1);
  // None of these keys may reach the container. The value stays in the ProjectValue object, where
  // its owner can still read it.
  for (const QString& key : {QString(), QString("$"), QString("$.kept"), QString("/films/*:a"), QString("*.a")}) {
    ProjectValue value(Data, key);
    value.Set("x", "X");
    EXPECT_EQ(value.Get<QString>(), "x") << key.toStdString();
  }
  // The key has 5001 levels. Unlike the keys above, its value is not even kept by the object.
  ProjectValue tooDeep(Data, QString("a.").repeated(5000) + "a");
  tooDeep.Set("x");
  EXPECT_EQ(tooDeep.Get<QString>(), std::nullopt);
  EXPECT_EQ(Data->GetInternalStore(), (JsonObject{{"kept", 1}}));
}

TEST_F(ProjectValues, AKioskForgetsAnAnswerOnceNobodyAsksForItAnyMore) {
  Ioc::Instance().RegisterInstance<ISettings>(std::make_shared<OneSetting>(Settings::Kiosk, true));
  const JsonObject universes{{"crm", JsonObject{{"budget", 5}, {"city", "Lyon"}}}};
  // This is the state that every visitor must find again.
  Data->SetValue("$", universes);
  for (int visitor = 0; visitor < 2; ++visitor) {
    // Optionals let each of the two end at a chosen moment. Both mean the same entry, as letter
    // case does not count.
    std::optional<ProjectValue> form, quiz;
    form.emplace(Data, "crm.name");
    quiz.emplace(Data, "CRM.Name");
    form->Set("Ada", "Ms Ada");
    form.reset();
    EXPECT_EQ(quiz->Get<QString>(), "Ada") << "what one types stays as another closes something";
    quiz.reset();
    // Each temporary ends with its statement and was the last user of its key, so budget returns
    // from 7 to 5 and "crm" loses "all".
    ProjectValue(Data, "crm.budget").Set(7);
    ProjectValue(Data, "crm").Set("all");
    EXPECT_EQ(Data->GetInternalStore(), universes);
  }
  ProjectValue(Data, "crm.name", ProjectValue::Lasts::WithProject).Set("Bob");
  // A value with the default lifetime that only reads must not remove the lasting answer when it
  // ends.
  ProjectValue(Data, "crm.name").Get<QString>();
  EXPECT_EQ(Data->GetValue("crm.name", ""), "Bob");
}

}  // namespace
}  // namespace Ivra::Testing
