#pragma once
#include "Ivra.CloudPlugins.Core/CloudResult.h"
#include "Ivra.Framework/Core/Web/HttpAnswer.h"
#include "Ivra.Sdk/Transfers/IBackgroundSyncService.h"

namespace Ivra::Cloud::Core::MS {

struct HttpQuestion {
  QByteArray Method = "GET";
  QUrl Url;
  Sdk::HttpHeaders Headers = {};
  QByteArray Body = {};
  /// The answer is wanted without its body, however long that is.
  bool HeadersOnly = false;
  /// Qt repeats a request by itself where the connection ends without an answer. What makes something new must not
  /// arrive twice.
  bool SendOnce = false;
  /// Without a byte either way.
  Milliseconds LongestSilence = 2min;
};

/// One request, with an answer that fits into memory. It follows no redirect, and fails only where no answer comes.
Task<HttpAnswer> SendAsync(HttpQuestion question, std::stop_token token = {});

}  // namespace Ivra::Cloud::Core::MS
