#pragma once
#include "Ivra.Platform/Storage/FilePath.h"

/// The rules for the names of stored content.
namespace Ivra::Framework::Tools {

/// Puts "_" for what some system forbids in a name, and for a name made of dots only.
/// A name longer than a `maxLength` above 0 is cut to it and ends in "…".
QString GetSafeFilename(QString name, int maxLength = 0);
inline QString GetSafeFolderName(QString name, int maxLength = 0) {
  return GetSafeFilename(std::move(name), maxLength);
}

/// Whether desktops and office programs put it there for themselves: a drive's trash, lock files, other systems' forks.
bool IsLitter(QStringView name);

/// Up to two digits at the start of the name, or else at the end of its stem: 1 for "01 - Intro.pptx".
std::optional<int> GetSortNumber(const QString& name);

/// Pads the digits at either end with zeros, so that texts sort as their numbers do: "Chapter 007".
QString NormalizeSortNumber(const QString& text, int width);

/// The name as it is shown: "Intro" for "01 - Intro.pptx". A name of digits only gives way to the path's stem.
/// An `extension`, given without its dot, says how much to cut off the end.
QString GetFriendlyName(const QString& name, const FilePath& path, const std::optional<QString>& extension = {});

/// What can stand before a name: only "12 - ", which the universe editor puts there; or also "01_" and "7. ", as people
/// order their files; or any number, such as the year in "2025 Prices.pdf".
enum class Number { Position, Order, Any };

/// "Prices.pdf" for "2 - Prices.pdf". A name of digits only keeps them.
QStringView WithoutNumber(QStringView name, Number number = Number::Any);

/// The path from the folder that holds `rootPath`: "Show/img/a.png" for "/x/Show" and "/x/Show/img/a.png".
QString GetRelativePath(const QString& rootPath, const QString& path);

}  // namespace Ivra::Framework::Tools

namespace Ivra {
namespace Tools = Framework::Tools;
}
