#pragma once
#include <QMap>
#include <QUrl>

#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::Core::UI {

using FormFields = QMap<QString, QString>;

QByteArray EncodeForm(const FormFields& fields);

/// Lets the user sign in at `endpoint` in the system's browser, which comes back to a listener on loopback.
/// Gives the fields with which the code that it brings is redeemed; that takes a secret which only this call knew.
/// Ends as cancelled when the token stops or the user declines.
Task<FormFields> AuthorizeInBrowserAsync(QUrl endpoint, FormFields question, std::stop_token token);

}  // namespace Ivra::Core::UI
