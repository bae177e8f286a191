/*
 * Has handwriting read line by line and takes the strokes that gave a text out of their container.
 * A run copies the strokes, groups them in the background, waits for the recognizer and only then
 * changes the container. `Initialize` or a newer run stops the one before, which checks its token
 * before it touches the container or the state.
 */
#include "Ivra.Ink/Handwriting/IvraInkLineAnalyzer.h"

#include <QScopeGuard>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Ink/Handwriting/InkLines.h"
#include "Ivra.Ink/Strokes/InkStrokeContainer.h"

namespace Ivra::Ink {
namespace {

constexpr Logger logger{"IvraInkAnalyzer"};
constexpr Milliseconds timeout = 5s;

}  // namespace

void IvraInkLineAnalyzer::Initialize() {
  _latest.Stop();
  _state = IvraInkAnalyzerState::Ready;
}

Task<bool> IvraInkLineAnalyzer::AnalyzeInkStrokesAsync(std::shared_ptr<InkStrokeContainer> container) {
  if (!container || container->IsEmpty()) co_return false;
  // Keeps the analyzer alive through the waits, even if its owner lets go.
  const auto self = shared_from_this();
  const std::stop_token run = _latest.Restart();
  _state = IvraInkAnalyzerState::Analyzing;
  _lines.clear();
  _taken.clear();
  // Runs at every exit, exceptions included. A stopped run leaves the state to whatever stopped
  // it.
  const auto ready = qScopeGuard([&] {
    if (!run.stop_requested()) _state = IvraInkAnalyzerState::Ready;
  });

  // People go on drawing and erasing meanwhile: only what is there now is read and removed.
  const std::vector<std::pair<StrokeId, InkStroke>> strokes(container->ById().begin(), container->ById().end());
  // The groups hold positions in `GetStrokes`, which are used below as positions in `strokes`, so
  // both must have the same order. Both are copied before the wait and thus hold the same strokes.
  const auto groups = co_await RunInBackground([all = container->GetStrokes()] { return GroupIntoLines(all); });
  std::vector<InkLine> lines(groups.size());
  for (size_t line = 0; line < groups.size(); ++line)
    for (const size_t i : groups[line]) lines[line].push_back(strokes[i].second);

  const QStringList texts = co_await readAsync(std::move(lines), run);
  // No wait follows, so no other run on this thread can come between this check and the changes
  // below.
  if (run.stop_requested()) co_return false;
  std::vector<size_t> read;
  // After a timeout there are no texts, so nothing is read and the strokes stay.
  for (qsizetype line = 0; line < texts.size(); ++line)
    if (!texts[line].trimmed().isEmpty()) std::ranges::copy(groups.at(line), std::back_inserter(read));
  logger.Debug(QString("InkAnalysisResult = %1").arg(read.empty() ? "Unchanged" : "Updated"));
  if (read.empty()) co_return false;

  std::ranges::sort(read);  // They come back as they lay on one another.
  // A stroke that was erased meanwhile cannot be removed, and so does not count as taken.
  for (const size_t i : read)
    if (container->Remove(strokes[i].first)) _taken.push_back(strokes[i].second);
  _lines = texts;
  co_return true;
}

Task<QStringList> IvraInkLineAnalyzer::readAsync(std::vector<InkLine> lines, std::stop_token run) const {
  // Joins the two reasons to stop, the end of the run and the timeout. Afterwards `run` tells
  // which it was, and only a timeout is logged.
  std::stop_source reading;
  const std::stop_callback onStop(run, [&reading] { reading.request_stop(); });
  const Subscription alarm = Clock::Current().After(timeout, [&reading] { reading.request_stop(); });
  const QLocale::Language language = Res::GetCurrentCulture().language();
  try {
    co_return co_await WaitAsync(_recognizer->RecognizeAsync(std::move(lines), language, reading.get_token()),
                                 reading.get_token());
  } catch (const OperationCanceledException&) {
    if (!run.stop_requested()) logger.Warn("Ink analysis timed out");
    co_return {};
  } catch (const NotSupportedException&) {
    logger.Error("Impossible to initialize IvraInkLineAnalyzer : ", std::current_exception());
    throw;
  }
}

}  // namespace Ivra::Ink
