#include <gmock/gmock.h>
#include <QProcess>

#include "Ivra.DocumentConversionPlugin/Export/NotesExporter.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using namespace DocumentConversionPlugin;

/// Tells each cell with its value and its look.
constexpr auto Reader = R"(
import json, sys, openpyxl
page = openpyxl.load_workbook(sys.argv[1]).active
cells = {}
for row in page.iter_rows():
    for cell in row:
        if cell.has_style or cell.value is not None:
            b = cell.border
            cells[cell.coordinate] = dict(value=cell.value, type=cell.data_type, fill=cell.fill.fgColor.rgb,
                font=cell.font.name, bold=cell.font.b, wrap=bool(cell.alignment.wrap_text), align=cell.alignment.horizontal,
                borders=[b.left.style, b.right.style, b.top.style, b.bottom.style])
print(json.dumps(dict(title=page.title, cells=cells, width=page.column_dimensions['B'].width)))
)";

struct NotesSheet : testing::Test {
  Json Export(ExportableNotes notes) {
    const auto output = std::make_shared<MemoryStream>();
    WaitFor(NotesExporter().ExportNotesAsXlsAsync(std::move(notes), {.Stream = output}));
    QProcess reader;
    reader.start("/usr/bin/python3", {"-c", Reader, Files.Write("notes.xlsx", output->Bytes()).ToString()});
    EXPECT_TRUE(reader.waitForFinished());
    EXPECT_EQ(reader.readAllStandardError(), "");
    return Framework::ParseJson(QString::fromUtf8(reader.readAllStandardOutput()));
  }
  static QStringList Borders(const Json& cell) {
    QStringList all;
    for (const Json& side : *cell["borders"].AsArray()) all << (side.IsNull() ? "-" : side.ToText());
    return all;
  }

  TempFolder Files;
};

TEST_F(NotesSheet, HasAColumnForEachAuthor) {
  const Json page =
      Export({"Ideas", {{"Ada", QColor("#FDD924"), {"One", "=1+1", "Three"}}, {"Bo", QColor("#93E024"), {"Uno"}}}});
  EXPECT_EQ(page["title"], Json("Ideas"));
  EXPECT_NEAR(TryFromJson<double>(page["width"]).value(), 30, 1);
  const Json& cells = page["cells"];
  EXPECT_EQ(cells.AsObject()->Size(), 8);
  EXPECT_EQ(cells["B2"]["value"], Json("Ada"));
  EXPECT_EQ(cells["B2"]["fill"], Json("FFFDD924"));
  EXPECT_EQ(cells["B2"]["font"], Json("Segoe UI"));
  EXPECT_EQ(Borders(cells["B2"]), QStringList({"medium", "thin", "medium", "medium"}));
  EXPECT_EQ(Borders(cells["C2"]), QStringList({"thin", "medium", "medium", "medium"}));
  EXPECT_EQ(cells["B4"]["value"], Json("=1+1"));
  EXPECT_EQ(cells["B4"]["type"], Json("s"));
  EXPECT_EQ(cells["B4"]["wrap"], Json(true));
  EXPECT_EQ(Borders(cells["C4"]), QStringList({"thin", "thin", "-", "-"}));
  EXPECT_EQ(Borders(cells["C5"]), QStringList({"thin", "thin", "-", "thin"}));
}

TEST_F(NotesSheet, BearsWhateverPeopleWrite) {
  const struct {
    const char* Why;
    QString Given, Kept;
  } cases[] = {
      {"markup", "<b>&amp;</b>", "<b>&amp;</b>"},
      {"no character of XML", QString("a") + QChar(0xFFFF) + QChar(0) + "b", "ab"},
      {"an escape of the format", "_x0041_", "_x0041_"},
      {"lines", "1\r\n2\n", "1\n2\n"},
      {"too long for a cell", QString(40000, 'x'), QString(32767, 'x')},
      {"emoji", "🎉 ש", "🎉 ש"},
  };
  NotesAuthor author{.Name = "Eve"};
  for (const auto& c : cases) author.Notes.push_back(c.Given);
  const Json page = Export({"Notes", {author}});
  for (size_t i = 0; i < std::size(cases); ++i)
    EXPECT_EQ(page["cells"]["B" + QString::number(i + 3)]["value"], Json(cases[i].Kept)) << cases[i].Why;
}

TEST_F(NotesSheet, TakesAnyTitle) {
  const struct {
    QString Title, Sheet;
  } cases[] = {{"", "Brainstorming"},
               {"'Q1/Q2: what [now]?'", "Q1-Q2- what -now--"},
               {"history", "history_"},
               {QString(50, 'x'), QString(31, 'x')},
               {"''", "Brainstorming"}};
  for (const auto& c : cases)
    EXPECT_EQ(Export({c.Title, {{"Ada", Qt::red, {"One"}}}})["title"], Json(c.Sheet)) << c.Title;
}

TEST_F(NotesSheet, IsNotMadeOfNothing) {
  const auto output = std::make_shared<MemoryStream>();
  EXPECT_THROW(WaitFor(NotesExporter().ExportNotesAsXlsAsync({"Empty", {{"Ada", Qt::red, {}}}}, {.Stream = output})),
               InvalidOperationException);
  EXPECT_EQ(output->Size(), 0);
}

}  // namespace
}  // namespace Ivra::Testing
