#pragma once
#include "Ivra.Platform/Transfers/HttpTransfer.h"

/// Why a large transfer failed: one of these, or an HTTP status.
namespace Ivra::Core::UI::WebErrorStatus {

enum : int {
  Unknown = 0,
  ServerUnreachable = 6,
  Timeout = 7,
  ConnectionAborted = 9,
  ConnectionReset = 10,
  HostNameNotResolved = 15,
  OperationCanceled = 16,
  UnexpectedRedirection = 19,
  UnexpectedClientError = 20,
  UnexpectedServerError = 21,
  Forbidden = 403,
};

int Of(const Platform::TransferOutcome& failed);
QString NameOf(int status);
bool IsWorthRetrying(int status);

}  // namespace Ivra::Core::UI::WebErrorStatus
