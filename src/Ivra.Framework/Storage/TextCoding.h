#pragma once
#include <QStringList>

#include "Ivra.Framework/Storage/StorageOptions.h"

namespace Ivra::Framework {

/// UTF-8, unless a byte-order mark names UTF-16 or UTF-32. The mark is no part of the text.
QString DecodeText(const QByteArray& bytes);

/// UTF-16 gets its byte-order mark, UTF-8 none.
QByteArray EncodeText(const QString& text, UnicodeEncoding encoding);

/// Lines end at CR LF, LF or CR. A last line end adds no empty line.
QStringList SplitLines(QString text);
/// The rows of a CSV table from the first that has content: many a spreadsheet's begins in its second row. A cell in
/// quotes may hold separators and line ends, and doubles its own quotes. All others are part of their text: `27"`.
QList<QStringList> SplitTable(QString table, const QString& separator = ";");

}  // namespace Ivra::Framework
