#include "Ivra.Core/Resources/UnknownFormats.h"

#include <map>

#include "Ivra.Framework/Services/Res.h"

namespace Ivra::Core {

QString SaveAs(const QString& file) {
  static const std::pair<QString, QStringList> formats[] = {
      {"JPEG", {"heic", "heif", "avif", "jp2", "tif", "tiff", "psd", "dng", "cr2", "cr3", "nef", "arw"}},
      {"MP3", {"m4a", "aac", "wma", "opus", "aif", "aiff"}},
      {"MP4", {"mkv", "webm", "mts", "m2ts", "vob", "3gp", "ogv"}},
      {"OBJ", {"stl", "step", "stp", "3mf", "gltf", "glb", "dae", "ply"}},
      {"PDF", {"doc", "docx", "docm",  "xls",     "xlsx", "xlsm", "ppt", "pps", "pptm", "odt", "ods",
               "odp", "rtf",  "pages", "numbers", "key",  "svg",  "eps", "ai",  "dxf",  "dwg"}},
  };
  for (const auto& [target, endings] : formats)
    if (endings.contains(file.section(u'.', -1), Qt::CaseInsensitive)) return target;
  return {};
}

QStringList ExplainUnknownFiles(const QStringList& files) {
  std::map<QString, QStringList> targets;
  for (const QString& file : files) targets[SaveAs(file)] << file;
  targets.erase("");
  QStringList sentences;
  for (const auto& [target, names] : targets)
    sentences << Res::FormatWithEnumeration(names, "UnknownFiles." + target, "UnknownFiles." + target);
  return sentences;
}

QString ExplainUnknownFormats(QStringList files) {
  for (QString& file : files) file = file.section(u'.', -1).toUpper();
  files.removeDuplicates();
  return ExplainUnknownFiles(files).join(' ');
}

}  // namespace Ivra::Core
