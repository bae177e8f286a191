#pragma once
#include <QString>
#include <exception>
#include <stdexcept>
#include <stop_token>

namespace Ivra::Framework {

/// The base of our failures. The message says what was tried and on what: a user may get to read it.
class Exception : public std::runtime_error {
 public:
  explicit Exception(const QString& message) : std::runtime_error(message.toStdString()) {}
};

class ArgumentException : public Exception {
 public:
  using Exception::Exception;
};

class InvalidOperationException : public Exception {
 public:
  using Exception::Exception;
};

class NotSupportedException : public Exception {
 public:
  using Exception::Exception;
};

class TimeoutException : public Exception {
 public:
  using Exception::Exception;
};

/// Somebody no longer wants the result. That is no failure, so `catch (const Exception&)` lets it pass.
class OperationCanceledException : public std::exception {
 public:
  const char* what() const noexcept override { return "The operation was canceled."; }
};

inline void ThrowIfStopped(const std::stop_token& token) {
  if (token.stop_requested()) throw OperationCanceledException();
}

/// Whether `failure` is an `E`, or of a class derived from it.
template <class E>
bool Is(const std::exception_ptr& failure) {
  try {
    if (failure) std::rethrow_exception(failure);
  } catch (const E&) {
    return true;
  } catch (...) {
  }
  return false;
}

inline bool IsCancellation(const std::exception_ptr& failure) { return Is<OperationCanceledException>(failure); }

/// Empty where there is no failure.
QString MessageOf(const std::exception_ptr& failure);

/// For the log: "Ivra.Framework.ArgumentException: the message".
QString Describe(const std::exception_ptr& failure);

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::ArgumentException, Framework::Exception, Framework::InvalidOperationException,
    Framework::IsCancellation, Framework::MessageOf, Framework::NotSupportedException,
    Framework::OperationCanceledException, Framework::ThrowIfStopped, Framework::TimeoutException;
}
