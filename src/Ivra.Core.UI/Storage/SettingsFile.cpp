#include "Ivra.Core.UI/Storage/SettingsFile.h"

#include <QRegularExpression>

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"
#include "Ivra.Framework/Storage/TextCoding.h"
#include "Ivra.Platform/Storage/ApplicationData.h"

namespace Ivra::Core::UI {
namespace {

constexpr Logger logger{"SettingsFile"};

FilePath copyOf(const QString& path) {
  return ApplicationData::Root() / "Settings/Last read" / (Framework::Hash(path) + ".json");
}

void keep(const FilePath& copy, const std::optional<QByteArray>& text) {
  try {
    if (!text) {
      if (Disk::Exists(copy)) Disk::Delete(copy);
    } else if (!Disk::Exists(copy) || Disk::ReadAll(copy) != *text) {
      Disk::CreateFolder(copy.Parent());
      Disk::WriteSafely(copy, *text);
    }
  } catch (const Exception&) {
    logger.Warn("What a settings file says could not be kept", std::current_exception());
  }
}

/// Also where the mistake is in that very line.
bool speaksOfKiosk(const QByteArray& text) {
  static const QRegularExpression kiosk(R"(kiosk(?!"\s*:\s*false\b))", QRegularExpression::CaseInsensitiveOption);
  return Framework::DecodeText(text).contains(kiosk);
}

/// Where nobody knows any more what the file said, it may have made a kiosk. Staff can end that.
JsonObject lastOf(const FilePath& copy, const QByteArray& damaged) {
  const JsonObject closed{{"kova", JsonObject{{"kiosk", true}}}};
  try {
    if (Disk::Exists(copy)) return Framework::ParseJsonObject(Disk::ReadAll(copy));
  } catch (const Exception&) {
    logger.Error("What a settings file said last cannot be read either: this is a kiosk now", std::current_exception());
    return closed;
  }
  return speaksOfKiosk(damaged) ? closed : JsonObject();
}

}  // namespace

JsonObject LastReadSettings(const QString& path) { return lastOf(copyOf(path), {}); }

SettingsFile ReadSettingsFile(const QString& path, const std::function<std::optional<QByteArray>()>& read) {
  const FilePath copy = copyOf(path);
  std::optional<QByteArray> text;
  try {
    text = read();
    SettingsFile file;
    if (text) file.Values = Framework::ParseJsonObject(*text);
    keep(copy, text);
    return file;
  } catch (const Exception&) {
    const std::exception_ptr failure = std::current_exception();
    logger.Error("Failed to read the settings file " + path + ": what it said last goes on holding", failure);
    return {lastOf(copy, text.value_or(QByteArray())), DamagedFile{path, failure}};
  }
}

}  // namespace Ivra::Core::UI
