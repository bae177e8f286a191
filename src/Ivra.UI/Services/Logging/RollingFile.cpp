#include "Ivra.UI/Services/Logging/RollingFile.h"

#include <QDir>

namespace Ivra::UI {

RollingFile::RollingFile(FilePath basePath, RollingLimits limits)
    : _basePath(std::move(basePath)), _limits(limits), _writer([this] { keepWriting(); }) {}

RollingFile::~RollingFile() {
  {
    const std::scoped_lock lock(_guard);
    _isEnding = true;
  }
  _changed.notify_all();
  _writer.join();
}

void RollingFile::Append(QDate day, QByteArray text) {
  const std::scoped_lock lock(_guard);
  if (_appended - _written >= _limits.WaitingEntries) return;
  _waiting.push_back({day, std::move(text)});
  ++_appended;
  _changed.notify_all();
}

void RollingFile::Flush() {
  std::unique_lock lock(_guard);
  _changed.wait(lock, [this, wanted = _appended] { return _written >= wanted; });
}

std::vector<FilePath> RollingFile::Files() {
  Flush();
  return list();
}

void RollingFile::keepWriting() {
  std::unique_lock lock(_guard);
  while (true) {
    _changed.wait(lock, [this] { return _isEnding || !_waiting.empty(); });
    if (_waiting.empty()) return;
    const std::vector<Entry> batch = std::exchange(_waiting, {});
    lock.unlock();
    for (const Entry& entry : batch) write(entry);
    lock.lock();
    _written += batch.size();
    _changed.notify_all();
  }
}

void RollingFile::write(const Entry& entry) {
  if (entry.Day != _day || !_file.isOpen() || !QFile::exists(_file.fileName())) open(entry.Day);
  if (_file.isOpen() && _file.size() + entry.Text.size() <= _limits.BytesPerFile) _file.write(entry.Text);
}

void RollingFile::open(QDate day) {
  _day = day;
  _file.close();
  QDir().mkpath(_basePath.Parent().ToString());
  const FilePath path = _basePath.Parent() / (_basePath.Stem() + day.toString("yyyyMMdd") + _basePath.Extension());
  _file.setFileName(path.ToString());
  if (!_file.open(QFile::Append | QFile::Unbuffered)) return;

  std::vector<FilePath> others = list();
  std::erase(others, path);  // It is the oldest when the clock was set back.
  for (qsizetype i = 0; i <= std::ssize(others) - _limits.Files; ++i) QFile::remove(others[i].ToString());
}

std::vector<FilePath> RollingFile::list() const {
  const QString pattern = _basePath.Stem() + QString("[0-9]").repeated(8) + _basePath.Extension();
  std::vector<FilePath> files;
  for (const QString& name : QDir(_basePath.Parent().ToString()).entryList({pattern}, QDir::Files, QDir::Name))
    files.push_back(_basePath.Parent() / name);
  return files;
}

}  // namespace Ivra::UI
