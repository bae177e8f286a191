#include "Ivra.Framework/Core/Ioc.h"

#include <gmock/gmock.h>

namespace Ivra::Testing::Kitchen {

using Framework::ActivationException;
using testing::StrEq;
using testing::ThrowsMessage;

QStringList ended;

struct IOven {
  virtual ~IOven() = default;
};
struct Appliance {
  virtual ~Appliance() = default;
};
struct Oven : Appliance, IOven {
  ~Oven() override { ended << "oven"; }
};
struct Microwave : IOven {};
struct Cook {
  using Dependencies = Needs<IOven>;
  explicit Cook(const std::shared_ptr<IOven>& oven) : Workplace(oven.get()) {}
  ~Cook() { ended << "cook"; }
  IOven* Workplace;
};
struct Egg;
struct Hen {
  using Dependencies = Needs<Egg>;
  explicit Hen(std::shared_ptr<Egg>) {}
};
struct Egg {
  using Dependencies = Needs<Hen>;
  explicit Egg(std::shared_ptr<Hen>) {}
};

TEST(Ioc, BuildsEachServiceOnceAndEndsThemYoungestFirst) {
  Ioc& ioc = Ioc::Instance();
  ioc.Register<Cook>();
  EXPECT_THAT([] { Resolve<Cook>(); },
              ThrowsMessage<ActivationException>(StrEq("Type not found in cache: Ivra.Testing.Kitchen.IOven.")));
  ioc.Register<IOven, Oven>();
  EXPECT_EQ(Resolve<Cook>()->Workplace, Resolve<IOven>().get());
  EXPECT_TRUE(std::dynamic_pointer_cast<Oven>(Resolve<IOven>()));
  EXPECT_FALSE(TryResolve<Oven>());

  ended.clear();
  ioc.Clear();
  EXPECT_THAT(ended, testing::ElementsAre("cook", "oven"));
}

TEST(Ioc, RefusesASecondRegistrationThatDiffers) {
  Ioc& ioc = Ioc::Instance();
  ioc.Register<IOven, Oven>();
  ioc.Register<IOven, Oven>();
  ioc.RegisterInstance(std::make_shared<Microwave>());
  const auto refuses = [](const char* text) { return ThrowsMessage<InvalidOperationException>(StrEq(text)); };
  EXPECT_THAT(([&] { ioc.Register<IOven, Microwave>(); }),
              refuses("There is already a class registered for Ivra.Testing.Kitchen.IOven."));
  EXPECT_THAT([&] { ioc.Register<IOven>([] { return nullptr; }); },
              refuses("There is already a factory registered for Ivra.Testing.Kitchen.IOven."));
  EXPECT_THAT([&] { ioc.Register<Microwave>(); },
              refuses("Class Ivra.Testing.Kitchen.Microwave is already registered."));
}

TEST(Ioc, AsksAFactoryAgainAfterAFailureButNotAfterNothing) {
  int calls = 0;
  Ioc::Instance().Register<IOven>([&]() -> std::shared_ptr<IOven> {
    if (++calls == 1) throw Exception("no power");
    return nullptr;
  });
  EXPECT_THROW(Resolve<IOven>(), Exception);
  EXPECT_FALSE(Resolve<IOven>());
  EXPECT_FALSE(Resolve<IOven>());
  EXPECT_EQ(calls, 2);
}

TEST(Ioc, NamesAServiceThatNeedsItself) {
  Ioc::Instance().Register<Hen>();
  Ioc::Instance().Register<Egg>();
  EXPECT_THAT([] { Resolve<Hen>(); }, ThrowsMessage<ActivationException>(testing::HasSubstr("Kitchen.Hen")));
}

}  // namespace Ivra::Testing::Kitchen
