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
/// The lines of a CSV table from the first that has content: many a spreadsheet's begins in its second row.
QStringList SplitRows(const QString& text);
/// Spreadsheet programs put a cell with a separator or a quote into quotes, and double those in it. All others are part
/// of their text: `27"` is a value.
QStringList SplitCells(const QString& row, const QString& separator = ";");

}  // namespace Ivra::Framework
