#pragma once
#include <functional>
#include <memory>
#include <typeinfo>
#include <vector>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Ownership.h"

namespace Ivra::Framework {

/// A type is not registered, or needs itself to be built.
class ActivationException : public Exception {
 public:
  using Exception::Exception;
};

/// Names the constructor that the container calls: `using Dependencies = Needs<ISettingsService, IUIService>;`
/// stands for one that takes a `std::shared_ptr` of each. Without it, the default constructor is called.
template <class... Services>
struct Needs {};

/// The services of the process, each built at its first request. Belongs to the home thread.
class Ioc {
 public:
  static Ioc& Instance();

  /// Registering the same pair again changes nothing; another class for the same service fails.
  template <class Service, class Class = Service>
  void Register() {
    static_assert(!std::is_abstract_v<Class>, "An interface cannot be registered alone.");
    add(indexOf<Service>(), typeid(Service), &typeid(Class), [] {
      if constexpr (requires { typename Class::Dependencies; })
        return erase<Service>(construct<Class>(typename Class::Dependencies{}));
      else
        return erase<Service>(MakeShared<Class>());
    });
  }

  /// What the factory gives is kept, also null. If it throws, the next request calls it again.
  template <class Service>
  void Register(std::function<std::shared_ptr<Service>()> factory) {
    if (!factory) throw ArgumentException("factory");
    add(indexOf<Service>(), typeid(Service), nullptr, [factory = std::move(factory)] { return factory(); });
  }

  // Both leave a service alone that somebody has registered already. That is how a test puts in its stand-ins.

  template <class Service, class Class = Service>
  static void RegisterDefault() {
    if (!Instance().IsRegistered<Service>()) Instance().Register<Service, Class>();
  }
  template <class Service>
  static void RegisterDefault(std::function<std::shared_ptr<Service>()> factory) {
    if (!Instance().IsRegistered<Service>()) Instance().Register<Service>(std::move(factory));
  }

  template <class Service>
  void RegisterInstance(std::shared_ptr<Service> instance) {
    Register<Service>([instance = std::move(instance)]() mutable { return std::move(instance); });
    GetInstance<Service>();  // Handed over at once, so that it ends in its turn.
  }

  template <class Service>
  std::shared_ptr<Service> GetInstance() {
    const std::shared_ptr<void>& instance = resolve(indexOf<Service>(), typeid(Service));
    return {instance, static_cast<Service*>(instance.get())};
  }

  template <class Service>
  bool IsRegistered() const {
    return find(indexOf<Service>()) != nullptr;
  }

  /// False for one that nobody has asked for yet.
  template <class Service>
  bool IsBuilt() const {
    return isBuilt(indexOf<Service>());
  }

  /// Lets go of all services, the youngest first, and forgets all registrations.
  /// The program calls it while the application object still lives.
  void Clear();

 private:
  using Factory = std::function<std::shared_ptr<void>()>;
  struct Entry;

  Ioc();
  ~Ioc();

  static size_t nextIndex();
  template <class Service>
  static size_t indexOf() {
    static const size_t index = nextIndex();
    return index;
  }

  template <class Service>
  static std::shared_ptr<void> erase(std::shared_ptr<Service> instance) {
    return instance;
  }

  template <class Class, class... Services>
  static std::shared_ptr<Class> construct(Needs<Services...>) {
    std::tuple<std::shared_ptr<Services>...> services{Instance().GetInstance<Services>()...};  // In order.
    return std::apply([](auto&... each) { return MakeShared<Class>(std::move(each)...); }, services);
  }

  void add(size_t index, const std::type_info& service, const std::type_info* implementation, Factory factory);
  Entry* find(size_t index) const;
  bool isBuilt(size_t index) const { return std::ranges::find(_built, index) != _built.end(); }
  const std::shared_ptr<void>& resolve(size_t index, const std::type_info& service);

  std::vector<std::unique_ptr<Entry>> _entries;  // By the service's index.
  std::vector<size_t> _built;                    // Oldest first.
};

template <class Service>
std::shared_ptr<Service> Resolve() {
  return Ioc::Instance().GetInstance<Service>();
}

/// Null where nobody registered the service.
template <class Service>
std::shared_ptr<Service> TryResolve() {
  return Ioc::Instance().IsRegistered<Service>() ? Resolve<Service>() : nullptr;
}

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::Ioc, Framework::Needs, Framework::Resolve, Framework::TryResolve;
}
