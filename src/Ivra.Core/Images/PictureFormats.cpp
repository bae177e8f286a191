#include "Ivra.Core/Images/PictureFormats.h"

#include <QMimeDatabase>

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Core {

QString ExplainPictureFormats(const QStringList& unknownFiles) {
  QStringList formats;
  for (const QString& file : unknownFiles)
    if (QMimeDatabase().mimeTypeForFile(file, QMimeDatabase::MatchExtension).name().startsWith(u"image/"))
      formats << file.section(u'.', -1).toUpper();
  formats.removeDuplicates();
  return formats.isEmpty() ? QString() : Res::Format("PictureFormats.Unknown", formats.join(", "));
}

}  // namespace Ivra::Core
