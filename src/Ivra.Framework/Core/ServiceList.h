#pragma once
#include "Ivra.Framework/Core/Ioc.h"

/// The lines of a composition root. A service that is registered already stays: that is how a test puts in its
/// stand-ins.
namespace Ivra::Framework::ServiceList {

template <class Service, class Class = Service>
void Add() {
  if (!Ioc::Instance().IsRegistered<Service>()) Ioc::Instance().Register<Service, Class>();
}

template <class Service>
void Add(std::function<std::shared_ptr<Service>()> factory) {
  if (!Ioc::Instance().IsRegistered<Service>()) Ioc::Instance().Register<Service>(std::move(factory));
}

/// One more interface of an object that is a service under the name `Same`.
template <class Service, class Same>
void Alias() {
  Add<Service>([] { return Resolve<Same>(); });
}

}  // namespace Ivra::Framework::ServiceList
