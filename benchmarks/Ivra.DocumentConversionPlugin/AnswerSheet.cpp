#include <QAbstractTextDocumentLayout>
#include <QBuffer>
#include <QPdfWriter>
#include <QTextCursor>
#include <QTextDocument>

#include "Ivra.DocumentConversionPlugin/Export/QuizzExporter.h"
#include "Ivra.Framework/Storage/Streams/MemoryStream.h"
#include "Support/HomeThreadWatch.h"
#include "Support/Promise.h"
#include "Support/Waiting.h"

namespace Ivra::Benchmarking {
namespace {

constexpr int questions = 100;
const QStringList answers{"A hike before sunrise", "Climbing with a guide", "A night under the stars"};

void Sheet(benchmark::State& state) {
  const std::vector<QuizzQuestionAnswerModel> entries(
      questions, {"What would you try on your journey?", answers, {}, QuestionType::QUESTION_MULTIPLE});
  const auto write = [&] {
    WaitFor(DocumentConversionPlugin::QuizzExporter().ExportQuizzAsync("Journey", entries,
                                                                       {.Stream = std::make_shared<MemoryStream>()}));
  };
  write();  // Loads the engine.
  const HomeThreadWatch watch;
  for (auto _ : state) write();
  state.counters["hold"] = watch.LongestHoldInMs();
}
BENCHMARK(Sheet)->UseRealTime()->Unit(benchmark::kMillisecond);

/// The same text, without any of our layout.
void Writer(benchmark::State& state) {
  for (auto _ : state) {
    QBuffer pdf;
    pdf.open(QIODevice::WriteOnly);
    QPdfWriter writer(&pdf);
    writer.setResolution(72);
    QTextDocument document;
    document.documentLayout()->setPaintDevice(&writer);
    document.setDefaultFont(QFont("Liberation Sans", 12));
    QTextCursor cursor(&document);
    cursor.beginEditBlock();
    for (int i = 1; i <= questions; ++i)
      cursor.insertText(QString("%1.\tWhat would you try on your journey?\n%2\n").arg(i).arg(answers.join('\n')));
    cursor.endEditBlock();
    document.setPageSize(QSizeF(writer.width(), writer.height()));
    document.print(&writer);
  }
}
BENCHMARK(Writer)->UseRealTime()->Unit(benchmark::kMillisecond);

const Promise duration("an answer sheet of 100 questions, against a bare QPdfWriter", Ratio("Sheet", "Writer"),
                       AtMost(2));
const Promise hold("the home thread's longest hold by that sheet", Counter("Sheet", "hold", "ms"), AtMost(16));

}  // namespace
}  // namespace Ivra::Benchmarking
