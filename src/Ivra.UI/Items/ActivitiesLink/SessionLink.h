#pragma once
#include <QColor>
#include <QImage>
#include <QUrl>

// The link by which the audience joins a session.
namespace Ivra::UI::Items {

/// Empty unless the text is an absolute address.
QUrl SessionUriOf(const QString& link);

/// For people to read and type: without the scheme and its usual port. "-" for an empty address.
QString FriendlyUri(const QUrl& address);

/// At level M, with eight pixels a module, on white with a border of four modules. A link without "http" gets it.
/// Fails for one that is too long.
QImage QrCodeOf(const QString& link, QColor dark);

}  // namespace Ivra::UI::Items
