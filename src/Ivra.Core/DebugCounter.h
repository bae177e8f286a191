#pragma once
#include <QMap>
#include <QString>

#include "Ivra.Framework/Core/Event.h"

namespace Ivra::Core {

/// Counts the living objects of a few heavy classes, so that a leak shows while the program runs.
/// Like those objects it belongs to the home thread.
class DebugCounter {
 public:
  /// A member of the counted class: `DebugCounter::Ref _counted{"ItemInstance"};`
  class Ref {
   public:
    explicit Ref(const char* name) : _name(name) { Instance().add(_name, 1); }
    Ref(const Ref&) = delete;
    ~Ref() { Instance().add(_name, -1); }

   private:
    const char* _name;
  };

  static DebugCounter& Instance();

  int operator[](const QString& name) const { return _counts.value(name); }
  const QMap<QString, int>& Counts() const { return _counts; }

  /// Raised from the event loop, once for any number of changes.
  Event<> Changed;

 private:
  void add(const QString& name, int change);

  QMap<QString, int> _counts;
  bool _isAnnouncing = false;
};

}  // namespace Ivra::Core
