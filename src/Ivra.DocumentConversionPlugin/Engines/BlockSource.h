#pragma once
#include <QFile>
#include <algorithm>
#include <qpdf/InputSource.hh>
#include <stdexcept>

namespace Ivra::DocumentConversionPlugin {

/// A file for qpdf, which seeks for each object: the block around the last place is kept. Not mapped into memory, as a
/// drive that goes away would end the program.
class BlockSource final : public InputSource {
 public:
  explicit BlockSource(const QString& path) : _name(path.toStdString()), _file(path) {
    if (!_file.open(QIODevice::ReadOnly | QIODevice::Unbuffered)) fail();
    _size = _file.size();
  }

  const std::string& getName() const override { return _name; }
  qpdf_offset_t tell() override { return _place; }
  void rewind() override { _place = 0; }
  void unreadCh(char) override { --_place; }
  void seek(qpdf_offset_t offset, int whence) override {
    const qint64 from = whence == SEEK_SET ? 0 : whence == SEEK_CUR ? _place : _size;
    _place = std::clamp<qint64>(offset, -from, _size - from) + from;
  }

  size_t read(char* buffer, size_t length) override {
    last_offset = _place;
    size_t done = 0;
    while (done < length && isInBlock()) {
      const size_t part = std::min(length - done, static_cast<size_t>(_blockEnd - _place));
      std::copy_n(here(), part, buffer + done);
      done += part;
      _place += static_cast<qint64>(part);
    }
    return done;
  }

  qpdf_offset_t findAndSkipNextEOL() override {
    const auto isLineEnd = [this] { return *here() == '\n' || *here() == '\r'; };
    while (isInBlock() && !isLineEnd()) ++_place;
    const qint64 end = _place;
    while (isInBlock() && isLineEnd()) ++_place;
    return end;
  }

 private:
  static constexpr qint64 blockSize = 64 << 10;

  const char* here() const { return _block + (_place - _blockStart); }

  /// Reads the block if need be. False at the file's end.
  bool isInBlock() {
    if (_place >= _blockStart && _place < _blockEnd) return true;
    _blockStart = _blockEnd = _place / blockSize * blockSize;
    const qint64 size = _file.seek(_blockStart) ? _file.read(_block, blockSize) : -1;
    if (size < 0) fail();
    _blockEnd += size;
    return _place < _blockEnd;
  }

  [[noreturn]] void fail() const { throw std::runtime_error(_name + ": " + _file.errorString().toStdString()); }

  std::string _name;
  QFile _file;
  qint64 _size = 0;
  qint64 _place = 0;
  qint64 _blockStart = 0;
  qint64 _blockEnd = 0;
  char _block[blockSize];
};

}  // namespace Ivra::DocumentConversionPlugin
