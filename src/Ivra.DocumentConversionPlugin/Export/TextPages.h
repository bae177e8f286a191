#pragma once
#include <QString>
#include <vector>

namespace Ivra::DocumentConversionPlugin {

/// A piece of a line in one size and weight. Whatever it says is shown as it stands, never read as markup.
struct TextRun {
  QString Text;
  double Size = 12;  // In points, like all lengths here.
  bool IsBold = false;
};

/// A line break in its runs begins a new line, and no new paragraph.
struct TextParagraph {
  std::vector<TextRun> Runs;
  Qt::AlignmentFlag Alignment = Qt::AlignLeft;
  double Indent = 0;
  double GapAbove = 0;
};

/// A PDF with the paragraphs one below the other, on as many upright A4 pages as they need. The text can be selected
/// and searched, and its fonts come with it. Another font stands in for letters that this one lacks. For the pool.
QByteArray PrintTextPages(const std::vector<TextParagraph>& paragraphs, const QString& fontFamily);

}  // namespace Ivra::DocumentConversionPlugin
