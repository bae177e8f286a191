#include "Ivra.Platform/Launcher.h"

#include <QDesktopServices>
#include <QFileInfo>
#include <QMimeDatabase>
#include <QStandardPaths>
#include <algorithm>

#include "Ivra.Platform/Processes/HandOver.h"

namespace Ivra::Platform {
namespace {

// The desktop's database of types may be missing or old, so names and first bytes count without it too.
constexpr std::array RunnableExtensions{".appimage", ".bash", ".bat",     ".bin",        ".cmd", ".com",  ".deb",
                                        ".desktop",  ".exe",  ".flatpak", ".flatpakref", ".jar", ".jnlp", ".lnk",
                                        ".msi",      ".pl",   ".ps1",     ".py",         ".rb",  ".rpm",  ".run",
                                        ".scr",      ".sh",   ".snap",    ".vbs"};
constexpr std::array RunnableBeginnings{"#!", "\177ELF", "[Desktop Entry]"};
constexpr std::array RunnableTypes{"application/x-desktop", "application/x-executable",
                                   "application/x-ms-dos-executable", "application/x-sharedlib",
                                   "application/x-shellscript"};

bool hasRunnableName(const QString& path) {
  return std::ranges::any_of(RunnableExtensions,
                             [&](const char* end) { return path.endsWith(end, Qt::CaseInsensitive); });
}

}  // namespace

void Launcher::Launch(const QUrl& address, std::function<void(bool)> answer) {
  constexpr auto helper = "xdg-open";
  if (QStandardPaths::findExecutable(helper).isEmpty()) return answer(QDesktopServices::openUrl(address));
  HandOver(helper, {address.toString(QUrl::FullyEncoded)}, std::move(answer));  // Qt would not tell how it went.
}

bool IsRunnable(const FilePath& file) {
  const QFileInfo facts(file.ToString());
  if (!facts.isFile()) return false;
  if (hasRunnableName(file.ToString()) || hasRunnableName(facts.canonicalFilePath())) return true;

  QFile content(file.ToString());
  if (!content.open(QFile::ReadOnly)) return facts.isExecutable();
  const QByteArray head = content.read(1024);
  const QMimeType type = QMimeDatabase().mimeTypeForFileNameAndData(file.Name(), head);
  return std::ranges::any_of(RunnableBeginnings, [&](const char* start) { return head.startsWith(start); }) ||
         std::ranges::any_of(RunnableTypes, [&](const char* name) { return type.inherits(name); });
}

}  // namespace Ivra::Platform
