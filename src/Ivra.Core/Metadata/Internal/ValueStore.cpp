#include "Ivra.Core/Metadata/Internal/ValueStore.h"

#include "Ivra.Core/Metadata/Internal/DottedKeys.h"

namespace Ivra::Core {

constexpr QStringView PropagatedName = u"*";

Values Values::Split(JsonObject stored, JsonObject propagated) {
  if (const Json* member = stored.Find(PropagatedName)) {
    propagated = member->AsObject() ? *member->AsObject() : JsonObject();
    stored.Remove(PropagatedName);
  }
  return {std::move(stored), std::move(propagated)};
}

JsonObject Values::Join() const {
  JsonObject stored = Own;
  if (!Propagated.IsEmpty()) stored.Edit(PropagatedName) = Propagated;
  return stored;
}

std::shared_ptr<ValueStore> ValueStore::CreateView(const QString& key) {
  auto view = std::make_shared<ValueStore>();
  view->_source = shared_from_this();
  view->_keyInSource = key;
  _views.insert(view.get());
  view->refresh();
  return view;
}

// A write travels up to the document, and from there down to every view.
void ValueStore::publish() {
  if (!_source) return refreshViews();
  JsonObject& all = _source->_values.Own;
  (_keyInSource.isEmpty() ? all : EditObjectAt(all, _keyInSource)) = _values.Join();
  _source->publish();
}

void ValueStore::refresh() {
  const JsonObject* object = FindObjectAt(_source->Own(), _keyInSource);
  if (!object) return leaveSource();
  _values = Values::Split(*object);
  refreshViews();
}

void ValueStore::refreshViews() {
  const auto self = shared_from_this();  // A view that leaves may have been our last holder.
  for (const QSet<ValueStore*> views = _views; ValueStore * view : views) view->refresh();
}

void ValueStore::leaveSource() {
  if (const auto source = std::exchange(_source, nullptr)) source->_views.remove(this);
}

}  // namespace Ivra::Core
