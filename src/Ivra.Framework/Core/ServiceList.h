#pragma once
#include "Ivra.Framework/Core/Ioc.h"

/// The lines of a composition root, as `Ioc::RegisterDefault`.
namespace Ivra::Framework::ServiceList {

template <class Service, class Class = Service>
void Add() {
  Ioc::RegisterDefault<Service, Class>();
}

template <class Service>
void Add(std::function<std::shared_ptr<Service>()> factory) {
  Ioc::RegisterDefault<Service>(std::move(factory));
}

/// One more interface of an object that is a service under the name `Same`.
template <class Service, class Same>
void Alias() {
  Add<Service>([] { return Resolve<Same>(); });
}

}  // namespace Ivra::Framework::ServiceList
