#pragma once
#include "Ivra.Ink/Format/Internal/Bytes.h"

// How the format squeezes numbers into bits.
namespace Ivra::Ink::Isf {

/// One value for each point of a stroke.
std::vector<qint32> ReadArray(ByteReader& in, size_t count);
void WriteArray(QByteArray& out, std::span<const qint32> values);

/// The bytes of a property's value, from its packing byte and data. Empty where the packing is one we don't know.
QByteArray UnpackProperty(quint8 packing, QByteArrayView data);

}  // namespace Ivra::Ink::Isf
