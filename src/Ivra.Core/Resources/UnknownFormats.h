#pragma once
#include <QStringList>

namespace Ivra::Core {

// For files that no kind of item recognises, such as an iPhone's photos.

/// The format in which people have to save it: "JPEG", "MP3", "MP4", "OBJ" or "PDF". Empty where that would not help.
QString SaveAs(const QString& file);

/// What to do about them in the user's words: a sentence for each format in which they have to be saved.
QStringList ExplainUnknownFiles(const QStringList& files);
/// The same, but names their formats in place of the files.
QString ExplainUnknownFormats(QStringList files);

}  // namespace Ivra::Core
