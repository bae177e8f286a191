#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <QProcess>
#include <QRegularExpression>

#include "Ivra.DocumentConversionPlugin/Export/QuizzExporter.h"
#include "Ivra.DocumentConversionPlugin/Export/TextPages.h"
#include "Ivra.DocumentConversionPlugin/Pdf/PdfFiles.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

using namespace DocumentConversionPlugin;
using testing::ElementsAre;

struct AnswerSheet : testing::Test {
  void Export(const QString& title, std::vector<QuizzQuestionAnswerModel> entries) {
    const auto output = std::make_shared<MemoryStream>();
    WaitFor(QuizzExporter().ExportQuizzAsync(title, std::move(entries), {.Stream = output}));
    File = Files.Write("sheet.pdf", output->Bytes());
  }
  /// As another program reads them, without the space around them.
  std::vector<std::string> Lines() const {
    QProcess reader;
    reader.start("pdftotext", {"-layout", File.ToString(), "-"});
    EXPECT_TRUE(reader.waitForFinished());
    std::vector<std::string> lines;
    for (const QString& line : QString::fromUtf8(reader.readAll()).split('\n'))
      if (const QString text = line.simplified(); !text.isEmpty()) lines.push_back(text.toStdString());
    return lines;
  }

  TempFolder Files;
  FilePath File;
};

TEST_F(AnswerSheet, LaysOutEachKindOfQuestion) {
  using enum QuestionType;
  Export("Trip <b>& more</b>", {{"Where?", {"Paris, France"}, {}, QUESTION_SINGLE},
                                {"Which?", {"Sea", "Alps"}, {}, QUESTION_MULTIPLE},
                                {"In what order?", {"Food", "Sun"}, {}, ORDER},
                                {"Who?", {"Ann", ""}, {"Name", "Town", "Mail"}, INFO},
                                {"Rest or sport?", {"2/5"}, {"Rest", "Sport"}, IMAGE_SLIDER},
                                {"A slider without names", {"1/3"}, {}, IMAGE_SLIDER},
                                {"", {}, {}, UNKNOWN},
                                {"", {}, {}, QUESTION_SINGLE},
                                {"How many?", {"3 people"}, {}, NUMERIC_SLIDER},
                                {"A plain page\nin two lines", {}, {}, UNKNOWN}});

  EXPECT_THAT(Lines(), ElementsAre("Trip <b>& more</b>", "1. Where?", "Paris, France", "2. Which?", "Sea", "Alps",
                                   "3. In what order?", "1. Food", "2. Sun", "4. Who?", "Name : Ann", "Town :",
                                   "Mail :", "5. Rest or sport?", "Rest 2/5 Sport", "6. A slider without names", "1/3",
                                   "7.", "8. How many?", "3 people", "9. A plain page", "in two lines"));
}

TEST_F(AnswerSheet, GapsAreAsWideInPointsAsTheyAreAskedFor) {
  const auto topOfSecond = [&](double gap) {
    const TextParagraph first{.Runs = {{"one"}}}, second{.Runs = {{"two"}}, .GapAbove = gap};
    QProcess reader;
    reader.start("pdftotext",
                 {"-bbox", Files.Write("gap.pdf", PrintTextPages({first, second}, "Inter")).ToString(), "-"});
    EXPECT_TRUE(reader.waitForFinished());
    static const QRegularExpression place(R"(yMin="([^"]+)[^>]*>two<)");
    return place.match(QString::fromUtf8(reader.readAll())).captured(1).toDouble();
  };
  EXPECT_NEAR(topOfSecond(60) - topOfSecond(0), 60, 1);
}

TEST_F(AnswerSheet, FillsAsManyPagesAsItNeeds) {
  Export("Nothing was asked", {});
  EXPECT_EQ(ReadPdf(File).size(), 1);
  EXPECT_EQ(ReadPdf(File)[0].Size.toSize(), QSize(595, 842));

  const QString longAnswer = QString("word ").repeated(1500) + QString(300, 'w');
  Export("Long", {{"Why?", {longAnswer}, {}, QuestionType::QUESTION_SINGLE}, {"And then?", {"The end"}, {}, {}}});
  EXPECT_GT(ReadPdf(File).size(), 2);
  EXPECT_EQ(Lines().back(), "The end");
}

TEST_F(AnswerSheet, FailsWhenItCannotBeWritten) {
  std::stop_source stop;
  stop.request_stop();
  const auto output = std::make_shared<MemoryStream>();
  const Task<> export_ = QuizzExporter().ExportQuizzAsync(
      "Title", {}, {.Stream = output, .Progress = {.CancellationToken = stop.get_token()}});
  EXPECT_TRUE(IsCancellation(WaitFor(FailureOf(export_))));
  EXPECT_EQ(output->Size(), 0);
}

}  // namespace
}  // namespace Ivra::Testing
