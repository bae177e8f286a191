#pragma once
#include <QSet>
#include <memory>

#include "Ivra.Framework/Core/Json/Json.h"

namespace Ivra::Core {

struct Values {
  JsonObject Own;
  JsonObject Propagated;

  /// Reads the stored form, in which the propagated values are the member "*". If that is missing, `propagated` is
  /// taken.
  static Values Split(JsonObject stored, JsonObject propagated = {});
  JsonObject Join() const;
};

/// The values of a container, kept in step with the views on its objects. A view holds a snapshot of its object,
/// renewed after each write, so it reads as quickly as its source and lives on when the object is removed.
class ValueStore : public std::enable_shared_from_this<ValueStore> {
 public:
  explicit ValueStore(Values values = {}) : _values(std::move(values)) {}
  ValueStore(const ValueStore&) = delete;
  ~ValueStore() { leaveSource(); }

  const JsonObject& Own() const { return _values.Own; }
  const JsonObject& Propagated() const { return _values.Propagated; }

  /// The store at the top, of which this is a view, perhaps through others. A store that is no view gives itself.
  ValueStore& Document() { return _source ? _source->Document() : *this; }

  /// A view on the object at that key of the own values. The empty key gives a view on all of them.
  std::shared_ptr<ValueStore> CreateView(const QString& key);

  void Edit(const std::invocable<Values&> auto& change) {
    change(_values);
    publish();
  }

 private:
  void publish();
  void refresh();
  void refreshViews();
  void leaveSource();

  Values _values;
  std::shared_ptr<ValueStore> _source;
  QString _keyInSource;
  QSet<ValueStore*> _views;
};

}  // namespace Ivra::Core
