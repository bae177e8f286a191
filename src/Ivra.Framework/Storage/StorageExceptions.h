#pragma once
#include "Ivra.Framework/Core/Exceptions.h"

namespace Ivra::Framework {

class IOException : public Exception {
 public:
  using Exception::Exception;
};

/// Also for a folder.
class FileNotFoundException : public IOException {
 public:
  using IOException::IOException;
};

class UnauthorizedAccessException : public IOException {
 public:
  using IOException::IOException;
};

class DiskFullException : public IOException {
 public:
  using IOException::IOException;
};

/// The name is taken, and nobody asked to replace what has it.
class AlreadyExistsException : public InvalidOperationException {
 public:
  using InvalidOperationException::InvalidOperationException;
};

/// Bytes that are not what their format promises.
class InvalidDataException : public Exception {
 public:
  using Exception::Exception;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::AlreadyExistsException, Framework::DiskFullException, Framework::FileNotFoundException,
    Framework::InvalidDataException, Framework::IOException, Framework::UnauthorizedAccessException;
}
