#pragma once
#include <optional>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"

namespace Ivra::Cloud::Core {

/// A failure of the cloud layer's own.
class CloudException : public Exception {
 public:
  using Exception::Exception;
};

/// The service cannot be reached: without a network, or without an answer.
class OfflineException : public CloudException {
 public:
  explicit OfflineException(const QString& message = "No internet or offline") : CloudException(message) {}
};

/// What calls of any result have in common: whether they failed, and how.
struct CloudResponse {
  std::exception_ptr Exception;

  bool IsSuccess() const { return !Exception; }
  void ThrowOnError() const {
    if (Exception) std::rethrow_exception(Exception);
  }
};

/// The outcome of a remote call: a fresh value or a failure, and beside either what the local copy knows.
template <class T>
struct CloudResult : CloudResponse {
  std::optional<T> Result;
  std::optional<T> Cache;
  /// Set where the local copy has answered while the service is still being asked.
  std::shared_ptr<const Task<CloudResult>> BackgroundTask;

  static CloudResult Ok(T value) {
    CloudResult result;
    result.Result = std::move(value);
    return result;
  }
  /// Without a value this is neither a success nor a failure.
  static CloudResult OkCache(std::optional<T> value) {
    CloudResult result;
    result.Result = value;
    result.Cache = std::move(value);
    return result;
  }
  static CloudResult Ko(std::exception_ptr failure, std::optional<T> cache = {}) {
    CloudResult result;
    result.Exception = std::move(failure);
    result.Cache = std::move(cache);
    return result;
  }
  static CloudResult Ko(const QString& message, std::optional<T> cache = {}) {
    return Ko(std::make_exception_ptr(CloudException(message)), std::move(cache));
  }
  static CloudResult WrapKo(const CloudResponse& response, std::optional<T> cache = {}) {
    return Ko(response.Exception, std::move(cache));
  }

  /// The same outcome with its values converted. `convert` owns what it uses: where the service is still being asked,
  /// it is called again later.
  template <class From, class Convert>
  static CloudResult Wrap(CloudResult<From> source, Convert convert) {
    const auto converted = [&convert](std::optional<From> value) {
      return value ? std::optional<T>(convert(*std::move(value))) : std::nullopt;
    };
    CloudResult result;
    result.Exception = source.Exception;
    result.Cache = converted(std::move(source.Cache));
    result.Result = converted(std::move(source.Result));
    if (source.BackgroundTask)
      result.BackgroundTask = std::make_shared<Task<CloudResult>>(wrapAsync(*source.BackgroundTask, convert));
    return result;
  }

  bool IsSuccess() const { return Result && !Exception; }
  std::optional<T> ResultOrCache() const { return Result ? Result : Cache; }

  void ThrowOnError() const {
    if (IsSuccess()) return;
    CloudResponse::ThrowOnError();
    throw CloudException("Unknown cloud result exception");
  }
  T GetResultOrThrow() const {
    if (!Result) ThrowOnError();
    return *Result;
  }
  T GetResultOrCacheOrThrow() const {
    if (!Result && !Cache) ThrowOnError();
    return Result ? *Result : *Cache;
  }

 private:
  template <class From, class Convert>
  static Task<CloudResult> wrapAsync(Task<CloudResult<From>> source, Convert convert) {
    CloudResult<From> value = co_await std::move(source);
    co_return Wrap(std::move(value), std::move(convert));
  }
};

/// Converts the outcome of a call that is still under way.
template <class T, class From, class Convert>
Task<CloudResult<T>> WrapAsync(Task<CloudResult<From>> call, Convert convert) {
  co_return CloudResult<T>::Wrap(co_await std::move(call), std::move(convert));
}

}  // namespace Ivra::Cloud::Core

namespace Ivra {
using Cloud::Core::CloudException, Cloud::Core::CloudResponse, Cloud::Core::CloudResult, Cloud::Core::OfflineException;
}
