#include "Support/TempFolder.h"

#include <QDirIterator>

namespace Ivra::Testing {

FilePath TempFolder::Write(const QString& relative, const QByteArray& contents) const {
  const FilePath path = *this / relative;
  QDir().mkpath(path.Parent().ToString());
  QFile file(path.ToString());
  if (!file.open(QIODevice::WriteOnly) || file.write(contents) != contents.size())
    throw IOException("The test cannot write " + relative);
  return path;
}

FilePath TempFolder::MakeFolder(const QString& relative) const {
  QDir().mkpath((*this / relative).ToString());
  return *this / relative;
}

QByteArray TempFolder::Read(const QString& relative) const {
  QFile file((*this / relative).ToString());
  if (!file.open(QIODevice::ReadOnly)) throw IOException("The test cannot read " + relative);
  return file.readAll();
}

bool TempFolder::Has(const QString& relative) const { return QFileInfo::exists((*this / relative).ToString()); }

QStringList TempFolder::Tree() const {
  const QDir::Filters all = QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot;
  QStringList lines;
  for (QDirIterator walk(_folder.path(), all, QDirIterator::Subdirectories); walk.hasNext();) {
    const QString relative = *FilePath(walk.next()).RelativeTo(Path());
    if (walk.fileInfo().isFile())
      lines << relative + '=' + QString::fromUtf8(Read(relative));
    else if (QDir(walk.filePath()).isEmpty(all))
      lines << relative + '/';
  }
  lines.sort();
  return lines;
}

}  // namespace Ivra::Testing
