#include "Ivra.Core/Resources/UnknownFormats.h"

#include <QMimeDatabase>

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Core {

QString ExplainUnknownFormats(const QStringList& files) {
  QStringList pictures, models, documents;
  for (const QString& file : files) {
    const QMimeType type = QMimeDatabase().mimeTypeForFile(file, QMimeDatabase::MatchExtension);
    const QString format = file.section(u'.', -1).toUpper();
    if (UnknownModels.contains('.' + format, Qt::CaseInsensitive))
      models << format;
    else if (type.name().startsWith(u"image/"))
      pictures << format;
    else if (type.genericIconName().startsWith(u"x-office-"))
      documents << format;
  }
  QStringList sentences;
  const auto explain = [&](QStringList formats, const char* key) {
    formats.removeDuplicates();
    if (!formats.isEmpty()) sentences << Res::FormatWithEnumeration(formats, key, key);
  };
  explain(pictures, "UnknownFormats.Pictures");
  explain(models, "UnknownFormats.Models");
  explain(documents, "UnknownFormats.Documents");
  return sentences.join(' ');
}

}  // namespace Ivra::Core
