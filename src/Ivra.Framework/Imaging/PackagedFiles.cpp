#include "Ivra.Framework/Imaging/PackagedFiles.h"

#include <QDir>
#include <QUrl>

namespace Ivra::Framework {
namespace {

std::optional<QString> entryOf(const QString& folder, const QString& name, QDir::Filter kind) {
  for (const QString& entry : QDir(folder + '/').entryList(kind))
    if (entry.compare(name, Qt::CaseInsensitive) == 0) return folder + '/' + entry;
  return std::nullopt;
}

std::optional<QString> drawingOf(const QString& folder, const QString& name) {
  const bool isPicture = name.endsWith(".png", Qt::CaseInsensitive) || name.endsWith(".jpg", Qt::CaseInsensitive);
  return isPicture ? entryOf(folder, name.chopped(3) + "svg", QDir::Files) : std::nullopt;
}

}  // namespace

bool IsPackagedAddress(QStringView text) { return text.startsWith(u"ms-appx:", Qt::CaseInsensitive); }

std::optional<QString> ResolvePackagedFile(const QString& address) {
  if (!IsPackagedAddress(address)) return std::nullopt;
  QStringList steps = QUrl(address).path().replace('\\', '/').split('/', Qt::SkipEmptyParts);
  if (steps.size() < 2 || steps.contains("..")) return std::nullopt;

  const QString name = steps.takeLast();
  const QStringList library = steps.takeFirst().split('.');
  std::optional<QString> folder = ":";
  for (const QString& step : library + steps) {
    folder = entryOf(*folder, step, QDir::Dirs);
    if (!folder) return std::nullopt;
  }
  const auto file = entryOf(*folder, name, QDir::Files);
  return file ? file : drawingOf(*folder, name);
}

}  // namespace Ivra::Framework
