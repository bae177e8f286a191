#pragma once
#include <QNetworkReply>

#include "Ivra.CloudPlugins.Core/CloudResult.h"
#include "Ivra.Platform/Transfers/HttpTransfer.h"

namespace Ivra::Cloud::Core {

/// 0 without an answer.
int StatusOf(const QNetworkReply& reply);

/// For people, of an answer that tells them nothing.
QString TextOfRefusal(int status);

/// Without an answer an `OfflineException`. It never quotes the address, which may hold a secret.
std::exception_ptr NetworkFailureOf(QNetworkReply::NetworkError error, int status);
std::exception_ptr NetworkFailureOf(const Platform::TransferOutcome& outcome);

}  // namespace Ivra::Cloud::Core
