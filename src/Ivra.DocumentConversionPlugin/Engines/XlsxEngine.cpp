#include <xlsxwriter.h>

#include <QFile>
#include <algorithm>
#include <map>
#include <stdexcept>
#include <tuple>

#include "Ivra.DocumentConversionPlugin/Engines/SheetEngine.h"

namespace Ivra::DocumentConversionPlugin {
namespace {

// The first row and column stay empty. The library counts from 0.
constexpr lxw_row_t HeaderRow = 1;
constexpr lxw_col_t FirstColumn = 1;
constexpr double ColumnWidth = 30;
/// A frame around more empty cells than these costs seconds, and hundreds of megabytes.
constexpr size_t MostEmptyCells = 500000;

class Writer {
 public:
  Writer(const Sheet& sheet, const QString& path)
      : _sheet(sheet), _book(workbook_new(QFile::encodeName(path).constData())) {
    if (!_book) throw std::runtime_error("There is no memory for the workbook.");
  }

  void Run() {
    lxw_worksheet* page = workbook_add_worksheet(_book, _sheet.Name.toUtf8().constData());
    if (!page) {
      workbook_close(_book);
      throw std::runtime_error("The sheet's name is not allowed.");
    }
    size_t height = 0, filled = 0;
    for (const SheetColumn& column : _sheet.Columns) {
      height = std::max(height, column.Cells.size());
      filled += column.Cells.size();
    }
    const bool framesAll = height * _sheet.Columns.size() - filled <= MostEmptyCells;

    for (size_t index = 0; index < _sheet.Columns.size(); ++index) {
      const SheetColumn& column = _sheet.Columns[index];
      const lxw_col_t place = lxw_col_t(FirstColumn + index);
      worksheet_set_column(page, place, place, ColumnWidth, nullptr);
      write(page, HeaderRow, place, column.Header, header(column.Fill, index));
      for (size_t row = 0; row < (framesAll ? height : column.Cells.size()); ++row) {
        lxw_format* const format = body(row + 1 == height);
        const lxw_row_t line = lxw_row_t(HeaderRow + 1 + row);
        if (row < column.Cells.size())
          write(page, line, place, column.Cells[row], format);
        else
          check(worksheet_write_blank(page, line, place, format));
      }
    }
    check(workbook_close(_book));
  }

 private:
  static void check(lxw_error error) {
    if (error != LXW_NO_ERROR) throw std::runtime_error(lxw_strerror(error));
  }

  /// As text, whatever it begins with.
  static void write(lxw_worksheet* page, lxw_row_t row, lxw_col_t column, const QString& text, lxw_format* format) {
    const QByteArray bytes = text.toUtf8();
    check(bytes.isEmpty() ? worksheet_write_blank(page, row, column, format)
                          : worksheet_write_string(page, row, column, bytes.constData(), format));
  }

  lxw_format* centred() const {
    lxw_format* const format = workbook_add_format(_book);
    format_set_align(format, LXW_ALIGN_CENTER);
    format_set_align(format, LXW_ALIGN_VERTICAL_CENTER);
    format_set_left(format, LXW_BORDER_THIN);
    format_set_right(format, LXW_BORDER_THIN);
    return format;
  }

  lxw_format* header(const QColor& fill, size_t index) {
    const bool isFirst = index == 0, isLast = index + 1 == _sheet.Columns.size();
    lxw_format*& format = _headers[{fill.rgb() & 0xFFFFFF, isFirst, isLast}];
    if (format) return format;
    format = centred();
    format_set_bold(format);
    format_set_font_name(format, "Segoe UI");
    format_set_font_size(format, 14);
    format_set_top(format, LXW_BORDER_MEDIUM);
    format_set_bottom(format, LXW_BORDER_MEDIUM);
    if (isFirst) format_set_left(format, LXW_BORDER_MEDIUM);
    if (isLast) format_set_right(format, LXW_BORDER_MEDIUM);
    format_set_pattern(format, LXW_PATTERN_SOLID);
    format_set_bg_color(format, fill.rgb() & 0xFFFFFF);
    return format;
  }

  lxw_format* body(bool isLast) {
    lxw_format*& format = _bodies[isLast];
    if (format) return format;
    format = centred();
    format_set_text_wrap(format);
    if (isLast) format_set_bottom(format, LXW_BORDER_THIN);
    return format;
  }

  const Sheet& _sheet;
  lxw_workbook* const _book;
  std::map<std::tuple<QRgb, bool, bool>, lxw_format*> _headers;
  std::map<bool, lxw_format*> _bodies;
};

struct Engine final : ISheetEngine {
  void Write(const Sheet& sheet, const QString& path) const override { Writer(sheet, path).Run(); }
} engine;

}  // namespace

extern "C" const ISheetEngine* const IvraEngine = &engine;

}  // namespace Ivra::DocumentConversionPlugin
