#include "Ivra.DynamicsCrmSdk/Utilities/XmlText.h"

#include "Ivra.Framework/Storage/Disk/OpenFile.h"

namespace Ivra::DynamicsCrmSdk {
namespace {

bool IsAllowed(char32_t c) {
  return c == '\t' || c == '\n' || c == '\r' || (c >= 0x20 && c < 0xD800) || (c >= 0xE000 && c < 0xFFFE) ||
         c >= 0x10000;
}

}  // namespace

void XmlText::open(QByteArrayView name, QByteArrayView type) {
  *this << "<" << name;
  if (!type.isEmpty()) *this << " i:type='" << type << "'";
  *this << ">";
}

void XmlText::Nil(QByteArrayView name) { *this << "<" << name << " i:nil='true' />"; }

void XmlText::Raw(QByteArrayView name, QByteArrayView value, QByteArrayView type) {
  open(name, type);
  *this << value;
  close(name);
}

void XmlText::Text(QByteArrayView name, const QString& text, QByteArrayView type) {
  if (text.isNull()) return Nil(name);
  open(name, type);
  Escaped(text);
  close(name);
}

void XmlText::Escaped(const QString& text) {
  for (const char32_t c : text.toUcs4()) {
    switch (c) {
      case '&':
        *this << "&amp;";
        break;
      case '<':
        *this << "&lt;";
        break;
      case '>':
        *this << "&gt;";
        break;
      case '"':
        *this << "&quot;";
        break;
      case '\'':
        *this << "&apos;";
        break;
      default:
        if (c >= 0x20 && c < 0x80)
          _text.append(static_cast<char>(c));
        else if (IsAllowed(c))
          _text.append(QString::fromUcs4(&c, 1).toUtf8());
    }
  }
}

void XmlText::Base64(QByteArrayView name, const FilePath& file, QByteArrayView type) {
  constexpr qint64 Piece = 3 << 16;  // Whole groups, so that the pieces join without padding.
  const Framework::Disk::OpenFile source(file, Framework::Disk::OpenFile::Mode::Read);
  const qint64 size = source.Size();
  _text.reserve(_text.size() + (size + 2) / 3 * 4 + 4096);
  open(name, type);
  for (qint64 at = 0; at < size; at += Piece) _text.append(source.ReadAt(at, Piece).toBase64());
  close(name);
}

}  // namespace Ivra::DynamicsCrmSdk
