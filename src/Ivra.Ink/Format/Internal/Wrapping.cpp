/*
 * Gets at the raw stream in whatever wrapping the data has. `Unwrap` tells the wrapping by the
 * first bytes: a zero is raw, `GIF` a picture, and the rest is taken for Base64. As decoded text
 * may be a picture in turn, it is tested again. Failures end in `DamagedInkException`.
 */
#include "Ivra.Ink/Format/Internal/Wrapping.h"

#include "Ivra.Ink/Format/Internal/Bytes.h"

namespace Ivra::Ink::Isf {
namespace {

constexpr qsizetype MostBytes = 256 << 20;

bool isRaw(const QByteArray& data) { return data.startsWith('\0'); }
bool isGif(const QByteArray& data) { return data.startsWith("GIF"); }

QByteArray fromBase64(QByteArray text) {
  if (text.startsWith("base64:")) text.remove(0, 7);
  // Padding goes too, so text with too little or too much of it is still read.
  text.removeIf([](char each) { return each == '=' || each == ' ' || (each >= '\0' && each <= '\r'); });
  const auto bytes = QByteArray::fromBase64Encoding(std::move(text), QByteArray::AbortOnBase64DecodingErrors);
  Require(static_cast<bool>(bytes), "its text is not Base64");
  return *bytes;
}

void skipColorTable(ByteReader& gif, quint8 flags) {
  // Flags of 0x81 mean 2^2 colours of 3 bytes, so 12 bytes.
  if (flags & 0x80) gif.Take(3 << ((flags & 7) + 1));
}

QByteArray joinSubBlocks(ByteReader& gif) {
  QByteArray joined;
  while (const quint8 length = gif.Byte()) joined += gif.Take(length);
  return joined;
}

// The stated size must fit into the comment, which tells ink from ordinary text.
bool isWholeStream(const QByteArray& comment) try {
  ByteReader in(comment);
  return in.Byte() == 0 && (in.Block(), true);
} catch (const DamagedInkException&) {
  return false;
}

/// Walks from block to block: a search could be fooled by the picture's own bytes.
QByteArray fromGif(const QByteArray& data) {
  constexpr quint8 extension = 0x21, picture = 0x2C, comment = 0xFE;
  ByteReader gif(data);
  skipColorTable(gif, gif.Take(13)[10]);
  for (;;) {
    const quint8 block = gif.Byte();
    Require(block == extension || block == picture, "the picture carries no ink");
    if (block == picture) skipColorTable(gif, gif.Take(9).back());
    // The byte is read first because pictures, too, have one before their sub-blocks.
    const bool isComment = gif.Byte() == comment && block == extension;
    if (const QByteArray content = joinSubBlocks(gif); isComment && isWholeStream(content)) return content;
  }
}

}  // namespace

QByteArray Unwrap(const QByteArray& data) {
  Require(data.size() <= MostBytes, "it is too large");
  const QByteArray bytes = isRaw(data) || isGif(data) ? data : fromBase64(data);
  return isGif(bytes) ? fromGif(bytes) : bytes;
}

}  // namespace Ivra::Ink::Isf
