/*
 * Keeps one container per program, and in it one entry per service, at the index that belongs to
 * the service's type. `add` stores a factory, and `resolve` runs it at the first request and keeps
 * what it gives. Finished services are noted in `_built`, so that `Clear` can let go of them in
 * reverse order. Nothing here locks; `find` asserts the home thread.
 */
#include "Ivra.Framework/Core/Ioc.h"

#include <QScopeGuard>

#include "Ivra.Framework/Core/Async/HomeThread.h"
#include "Ivra.Framework/Core/IocOfMany.h"
#include "Ivra.Framework/Core/Text/Format.h"
#include "Ivra.Framework/Core/TypeName.h"

namespace Ivra::Framework {
namespace {

size_t current = 0;

}  // namespace

struct Ioc::Entry {
  const std::type_info* Implementation = nullptr;  // Null for a caller's own factory.
  Factory Build;
  // Empty until built. A factory's null is kept as a null pointer inside, so that it is not called
  // again.
  std::optional<std::shared_ptr<void>> Instance;
  bool IsBuilding = false;
};

Ioc::Ioc() = default;
Ioc::~Ioc() = default;

Ioc& Ioc::Instance() {
  static auto& all = *new std::vector{new Ioc};  // Never destroyed: services end in Clear, not after main.
  while (all.size() <= current) all.push_back(new Ioc);
  return *all[current];
}

void UseServicesOf(size_t program) { current = program; }

// All containers share these numbers, so one service has the same index in each.
size_t Ioc::nextIndex() {
  static size_t next = 0;
  return next++;
}

void Ioc::add(size_t index, const std::type_info& service, const std::type_info* implementation, Factory factory) {
  if (const Entry* entry = find(index)) {
    if (implementation && entry->Implementation && *implementation == *entry->Implementation) return;
    const char* text = !implementation              ? "There is already a factory registered for {0}."
                       : *implementation == service ? "Class {0} is already registered."
                                                    : "There is already a class registered for {0}.";
    throw InvalidOperationException(Format(text, FullTypeName(service)));
  }
  // May leave null gaps for services that are not registered here; `find` returns them as null.
  if (index >= _entries.size()) _entries.resize(index + 1);
  _entries[index] = std::make_unique<Entry>(Entry{.Implementation = implementation, .Build = std::move(factory)});
}

Ioc::Entry* Ioc::find(size_t index) const {
  Q_ASSERT(IsHomeThread());
  return index < _entries.size() ? _entries[index].get() : nullptr;
}

const std::shared_ptr<void>& Ioc::resolve(size_t index, const std::type_info& service) {
  Entry* entry = find(index);
  if (!entry) throw ActivationException(Format("Type not found in cache: {0}.", FullTypeName(service)));
  if (entry->Instance) return *entry->Instance;
  if (entry->IsBuilding) throw ActivationException(Format("{0} needs itself to be built.", FullTypeName(service)));

  entry->IsBuilding = true;
  // Also runs when the factory throws, or the next request would be taken for a cycle.
  const auto done = qScopeGuard([entry] { entry->IsBuilding = false; });
  // The factory may register services and so move `_entries`. `entry` stays valid, because the
  // vector holds only pointers.
  entry->Instance = entry->Build();
  // Noted after building, so what the factory itself requested stands before it and outlives it in
  // `Clear`.
  _built.push_back(index);
  return *entry->Instance;
}

void Ioc::Clear() {
  while (!_built.empty()) {
    const auto youngest = std::move(_entries[_built.back()]);  // Its destructor still finds all older services.
    _built.pop_back();
  }
  // Empties the member before the old entries die.
  std::exchange(_entries, {});
}

}  // namespace Ivra::Framework
