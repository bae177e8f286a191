#pragma once
#include <QNetworkAccessManager>

namespace Ivra::Framework {

/// Sends a request that must not arrive twice. Qt repeats others by itself where the connection ends without an answer,
/// and then what they make is there twice. The body is read while it is sent, and not copied.
QNetworkReply* SendOnce(QNetworkAccessManager& client, QNetworkRequest request, const QByteArray& method,
                        QByteArray body);

}  // namespace Ivra::Framework
