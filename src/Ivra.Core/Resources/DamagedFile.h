#pragma once
#include <QString>
#include <exception>

namespace Ivra::Core {

/// A file that somebody writes by hand, such as "_meta.json", and why it can't be read.
struct DamagedFile {
  QString Path;
  std::exception_ptr Failure;

  /// Leads its author to the mistake. On the home thread.
  QString Message() const;
};

}  // namespace Ivra::Core
