#pragma once
#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/Zip/ZipWriter.h"

namespace Ivra::Fuzz {

inline QByteArray BytesOf(const uint8_t* data, size_t size) {
  return {reinterpret_cast<const char*>(data), static_cast<qsizetype>(size)};
}

/// Damaged input is logged, which would be most of a fuzzer's work.
inline const bool IsSilent = [] {
  struct Silence final : Framework::ILoggerFactory, Framework::ILogger {
    std::shared_ptr<Framework::ILogger> GetLogger(const QString&) override { return std::make_shared<Silence>(); }
    void Write(Framework::LogEntryLevel, const QString&, const std::exception_ptr&) override {}
  };
  Framework::SetLoggerFactory(std::make_shared<Silence>());
  return true;
}();

/// Whether it fails is not the question.
inline void TryTo(auto read) {
  try {
    read();
  } catch (const Exception&) {
  }
}

/// Checksums would stop nearly every changed zip at the door, so an input that is no zip is packed: each line "@name"
/// begins an entry.
inline QByteArray Pack(const QByteArray& text) {
  if (text.startsWith("PK")) return text;
  ZipWriter zip;
  for (qsizetype start = text.startsWith('@') ? 0 : text.indexOf("\n@") + 1;
       start < text.size() && text[start] == '@';) {
    const qsizetype next = text.indexOf("\n@", start) + 1, line = text.indexOf('\n', start);
    const qsizetype end = next > 0 ? next : text.size();
    if (line < 0) break;
    zip.CreateEntryFromBytes(text.mid(line + 1, end - line - 1),
                             QString::fromUtf8(text.mid(start + 1, line - start - 1)), CompressionLevel::NoCompression);
    start = end;
  }
  return zip.ToBytes();
}

}  // namespace Ivra::Fuzz
