#pragma once
#include <QString>

// Phones and scanners give the same names to everybody, and two people may bring along a "Photo.jpg" each before either
// sees the other's.
namespace Ivra::Core::UI {

/// "Photo-b3f9a2.jpg", which nobody else takes for a "Photo.jpg" of theirs.
QString UniqueName(const QString& fileName);
/// What it has added, "-b3f9a2". Empty for other names.
QString MarkOf(const QString& fileName);
/// Whether that state of a project may name the file. Without a state, or a mark, nobody can tell.
bool MayBeNamedIn(const QByteArray& state, const QString& fileName);
/// "Photo.jpg" again, for people to read.
QString PlainName(const QString& fileName);

}  // namespace Ivra::Core::UI
