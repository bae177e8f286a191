#include "Ivra.DocumentConversionPlugin/Export/TextPages.h"

#include <QAbstractTextDocumentLayout>
#include <QBuffer>
#include <QPdfWriter>
#include <QRegularExpression>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>

namespace Ivra::DocumentConversionPlugin {
namespace {

constexpr int pointsInAnInch = 72;
constexpr QMarginsF pageMargins{70, 70, 70, 70};
/// A text document counts tabs and gaps above paragraphs in pixels of a screen.
constexpr double pixelsInAPoint = 96.0 / pointsInAnInch;
/// Room for "100." in front of a question.
constexpr double tabDistance = 32 * pixelsInAPoint;

/// What begins a paragraph, or means an object or a frame in Qt's own documents, must not do so here.
QString withinOneParagraph(QString text) {
  text.replace("\r\n", "\n");
  for (QChar& letter : text) {
    if (letter == u'\n' || letter == u'\r' || letter == QChar::ParagraphSeparator) letter = QChar::LineSeparator;
    if (letter == QChar::ObjectReplacementCharacter || letter == QChar(0xfdd0) || letter == QChar(0xfdd1))
      letter = QChar::ReplacementCharacter;
  }
  return text;
}

/// Beside digits and capitals, Inter draws marks in other shapes, and a cross in "3 x 4", which nobody could copy or
/// search. It doesn't for a mark that is in another format than its neighbours, so `append` changes the format here.
const QRegularExpression& besideMarks() {
  static const QRegularExpression places(QString(R"((?=%1)|(?<=%1)|(?<!\pL)(?=x))").arg(u"[[:punct:]±×÷‐-⁞←-≥▪◦]"));
  return places;
}

void append(const TextParagraph& paragraph, bool isFirst, QTextCursor& cursor) {
  QTextBlockFormat block;
  block.setAlignment(paragraph.Alignment);
  block.setLeftMargin(paragraph.Indent);
  block.setTopMargin(paragraph.GapAbove * pixelsInAPoint);
  // The first paragraph takes the block that every document begins with.
  if (isFirst)
    cursor.setBlockFormat(block);
  else
    cursor.insertBlock(block);

  for (const TextRun& run : paragraph.Runs) {
    QTextCharFormat letters;
    letters.setFontPointSize(run.Size);
    letters.setFontWeight(run.IsBold ? QFont::Bold : QFont::Normal);
    if (cursor.atBlockStart()) cursor.setBlockCharFormat(letters);  // The height of a line without letters.
    for (const QString& piece : withinOneParagraph(run.Text).split(besideMarks())) {
      letters.setProperty(QTextFormat::UserProperty, !letters.boolProperty(QTextFormat::UserProperty));
      cursor.insertText(piece, letters);
    }
  }
}

}  // namespace

QByteArray PrintTextPages(const std::vector<TextParagraph>& paragraphs, const QString& fontFamily) {
  QBuffer pdf;
  pdf.open(QIODevice::WriteOnly);
  QPdfWriter writer(&pdf);
  writer.setResolution(pointsInAnInch);
  writer.setPageSize(QPageSize(QPageSize::A4));
  writer.setPageMargins(pageMargins, QPageLayout::Point);

  QTextDocument document;
  document.setUndoRedoEnabled(false);
  document.documentLayout()->setPaintDevice(&writer);
  document.setDocumentMargin(0);
  document.setUseDesignMetrics(true);
  document.setDefaultFont(QFont(fontFamily));
  QTextOption option;
  option.setTabStopDistance(tabDistance);
  option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
  document.setDefaultTextOption(option);

  QTextCursor cursor(&document);
  cursor.beginEditBlock();
  for (const TextParagraph& paragraph : paragraphs) append(paragraph, &paragraph == &paragraphs.front(), cursor);
  cursor.endEditBlock();

  document.setPageSize(QSizeF(writer.width(), writer.height()));  // Without it, `print` adds margins and numbers.
  document.print(&writer);
  return pdf.data();
}

}  // namespace Ivra::DocumentConversionPlugin
