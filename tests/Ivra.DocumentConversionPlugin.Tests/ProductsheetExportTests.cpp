#include <gmock/gmock.h>
#include <QProcess>

#include "Ivra.DocumentConversionPlugin/Export/ProductsheetExporter.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using namespace DocumentConversionPlugin;

TEST(ProductsheetExport, WritesTextInOurFontWithoutTheRowsThatStayHere) {
  const TempFolder files;
  const auto output = std::make_shared<MemoryStream>();
  WaitFor(ProductsheetExporter().ExportProductsheetAsync(
      "Bergen", "On the fjord",
      {{.Label = "Price", .Value = "1 200 €"},
       {.Label = "Shop", .Value = "Cafe\u0301, +47 (0)5 30-31, 9:30, 3 x 4 m"},
       {.Label = "Margin", .Value = "40 %", .DisableExport = true},
       {.Label = "Empty"}},
      {.Stream = output}));
  const QString file = files.Write("sheet.pdf", output->Bytes()).ToString();
  const auto run = [&](const QString& program, QStringList arguments) {
    QProcess reader;
    reader.start(program, std::move(arguments));
    EXPECT_TRUE(reader.waitForFinished());
    return QString::fromUtf8(reader.readAll()).simplified();
  };
  EXPECT_EQ(run("pdftotext", {"-layout", file, "-"}),
            "Bergen On the fjord Price 1 200 € Shop Café, +47 (0)5 30-31, 9:30, 3 x 4 m Empty");
  EXPECT_TRUE(run("pdffonts", {file}).contains("Inter"));
}

}  // namespace
}  // namespace Ivra::Testing
