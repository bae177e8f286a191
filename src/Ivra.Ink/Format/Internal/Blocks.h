#pragma once
#include <QTransform>

#include "Ivra.Ink/Format/Internal/Bytes.h"
#include "Ivra.Ink/Format/Internal/Tags.h"

// The entries of a stream's four tables, which say how its strokes are to be read.
namespace Ivra::Ink::Isf {

/// Of a stream that has no drawing attributes at all.
InkDrawingAttributes DefaultAttributes();
InkDrawingAttributes ReadAttributes(ByteReader block);
QByteArray WriteAttributes(const InkDrawingAttributes& attributes);

/// The properties that a stroke has an array of, in their order.
std::vector<quint64> ReadDescriptor(ByteReader block);

/// The value of full pressure: all that we need of a block of metrics.
qint64 ReadMostPressure(ByteReader block);

/// To himetric, from what follows the tag.
QTransform ReadTransform(ByteReader& in, quint64 tag, bool inDoubles);

/// Passes over whatever follows a tag that we have no use for.
void SkipValue(ByteReader& in, quint64 tag);

}  // namespace Ivra::Ink::Isf
