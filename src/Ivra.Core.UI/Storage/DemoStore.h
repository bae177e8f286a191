#pragma once
#include <QStringList>

#include "Ivra.Framework/Storage/ApplicationDataContainer.h"

namespace Ivra::Core::UI {

/// Remembers, across starts, which folders hold the sample universes. Failures to read or write are only logged.
class DemoStore {
 public:
  DemoStore();

  const QStringList& DemoFolderRelativeIds() const { return _ids; }
  void AddDemoFolderRelativeId(const QString& id);
  void Clear();

 private:
  void store() const;

  ApplicationDataContainer _container{"DemoContent"};
  QStringList _ids;
};

}  // namespace Ivra::Core::UI
