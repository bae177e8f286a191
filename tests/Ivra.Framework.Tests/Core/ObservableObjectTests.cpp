#include "Ivra.Framework/Core/ObservableObject.h"

#include <gmock/gmock.h>
#include <QQmlComponent>
#include <QQmlEngine>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Support/LogRecorder.h"

namespace Ivra::Testing {

class Kettle : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  IVRA_PROPERTY(double, Degrees, degrees)
  IVRA_READONLY_PROPERTY(QString, Brand, brand, "plain")
  IVRA_COMPUTED_PROPERTY(bool, IsBoiling, isBoiling)

 public:
  using ObservableObject::RaiseAllPropertyChanged, ObservableObject::RaisePropertyChanged, ObservableObject::Reset;
  bool Rebrand(QString brand) { return SetBrand(std::move(brand)); }
};

bool Kettle::IsBoiling() const { return Degrees() >= 100; }

namespace {

TEST(ObservableObject, NotifiesOfTheFirstValueAndOfRealChanges) {
  Kettle kettle;
  int changes = 0;
  const auto watch = kettle.RegisterPropertyChanged(&Kettle::degreesChanged, [&] { ++changes; });
  for (const double degrees : {0.0, 0.0, qQNaN(), qQNaN(), 20.0}) kettle.SetDegrees(degrees);
  EXPECT_FALSE(kettle.Rebrand("plain"));
  EXPECT_TRUE(kettle.Rebrand("fancy"));
  EXPECT_EQ(changes, 3);

  kettle.Reset(&Kettle::brandChanged);
  EXPECT_EQ(kettle.Brand(), "plain");
}

TEST(ObservableObject, ANotificationReachesBindings) {
  Kettle kettle;
  QQmlEngine engine;
  QQmlComponent component(&engine);
  component.setData(R"(import QtQml
      QtObject {
          required property var kettle
          property real degrees: kettle.degrees
          property bool lit: kettle.isBoiling
      })",
                    {});
  const std::unique_ptr<QObject> view(
      component.createWithInitialProperties({{"kettle", QVariant::fromValue(&kettle)}}));

  kettle.SetDegrees(100);
  EXPECT_EQ(view->property("degrees"), 100);
  EXPECT_EQ(view->property("lit"), false);
  kettle.RaisePropertyChanged(&Kettle::isBoilingChanged);
  EXPECT_EQ(view->property("lit"), true);
  kettle.SetDegrees(20);
  kettle.RaiseAllPropertyChanged();
  EXPECT_EQ(view->property("lit"), false);
}

TEST(ObservableObject, AFailingSubscriberEndsTheDeliveryAndIsLogged) {
  const LogRecorder log;
  Kettle kettle;
  Subscriptions watches;
  watches += kettle.RegisterPropertyChanged(&Kettle::degreesChanged, [] { throw Exception("x"); });
  watches += kettle.RegisterPropertyChanged(&Kettle::degreesChanged, [] { ADD_FAILURE(); });
  EXPECT_TRUE(kettle.SetDegrees(1));
  EXPECT_THAT(log.Lines(),
              testing::ElementsAre("Error ObservableObject > Exception on Raise property Degrees changed. (x)"));
}

TEST(Event, HandlersMayChangeTheSubscribersAndEndTheEvent) {
  auto event = std::make_unique<Event<int>>();
  QString calls;
  Subscription second, late;
  const Subscription first = event->Subscribe([&](int) {
    calls += '1';
    second.Reset();
    late = event->Subscribe([&](int) { calls += 'L'; });
  });
  second = event->Subscribe([&](int) { calls += '2'; });
  const Subscription third = event->Subscribe([&](int) {
    event.reset();
    calls += '3';
  });
  event->Raise(0);
  EXPECT_EQ(calls, "13");
}

}  // namespace
}  // namespace Ivra::Testing

#include "ObservableObjectTests.moc"
