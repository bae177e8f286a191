#pragma once
#include <QByteArray>

namespace Ivra::Ink::Isf {

/// The raw stream within Base64 text, a GIF picture, or both.
QByteArray Unwrap(const QByteArray& data);

}  // namespace Ivra::Ink::Isf
