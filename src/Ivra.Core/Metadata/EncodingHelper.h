#pragma once
#include <QStringList>

#include "Ivra.Framework/Storage/IIvraFile.h"

/// Users' text files come in whatever character set their tools used.
namespace Ivra::Core::EncodingHelper {

/// The text that these bytes of a file hold. The character set follows from the byte-order mark, or else from the
/// content. Where that tells none it is UTF-8, or Western European if one or two accents are all there is to go by.
QString Decode(const QByteArray& bytes);

/// The lines of the file. Never fails: a file that cannot be read is logged, and has none.
Task<QStringList> GetStringsAsync(std::shared_ptr<IIvraFile> file);
/// The lines of the form "key = value". Fails for a file that cannot be read; a null one has none.
Task<std::vector<std::pair<QString, QString>>> GetKeyValuePairsAsync(std::shared_ptr<IIvraFile> file);

}  // namespace Ivra::Core::EncodingHelper
