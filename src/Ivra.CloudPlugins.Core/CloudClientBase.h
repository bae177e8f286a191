#pragma once
#include "Ivra.CloudPlugins.Core/CloudResult.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Platform/NetworkStatus.h"

namespace Ivra::Cloud::Core {

/// A client of some web service. Its calls give their failures back as results.
class CloudClientBase {
 public:
  CloudClientBase(Logger logger, std::shared_ptr<Platform::INetworkStatus> network)
      : _logger(logger), _network(std::move(network)) {}
  virtual ~CloudClientBase() = default;

  /// Writes every request to the log.
  bool LogRequests = false;
  bool IsOffline = false;

  /// `call` gives a task. It is not begun without a network, and begun once more where `OnException` asks for that.
  /// A failure is logged with `callerName`, which ends in "Async", and `description`.
  template <class Call>
  auto WrapGenericCallAsync(Call call, QString description, QString callerName)
      -> Task<CloudResult<typename std::invoke_result_t<Call&>::ResultType>> {
    using Result = CloudResult<typename std::invoke_result_t<Call&>::ResultType>;
    if (IsOffline || !_network->IsInternet()) co_return Result::Ko(std::make_exception_ptr(OfflineException()));
    for (bool canRetry = true;; canRetry = false) {
      std::exception_ptr failure;
      try {  // Not with `FailureOf`, which would copy what may be the list of a whole drive.
        co_return Result::Ok(co_await InvokeAsync(std::ref(call)));
      } catch (...) {
        failure = std::current_exception();
      }
      if (IsCancellation(failure)) co_return Result::Ko(failure);
      if (OnException(failure, canRetry)) continue;
      LogFailure(failure, description, callerName);
      co_return Result::Ko(failure);
    }
  }

 protected:
  /// Whether the call should be made once more.
  virtual bool OnException(const std::exception_ptr& /*failure*/, bool /*canRetry*/) { return false; }

  const Logger& Log() const { return _logger; }
  void LogFailure(const std::exception_ptr& failure, const QString& description, QString callerName) const;

 private:
  Logger _logger;
  std::shared_ptr<Platform::INetworkStatus> _network;
};

}  // namespace Ivra::Cloud::Core

namespace Ivra {
using Cloud::Core::CloudClientBase;
}
