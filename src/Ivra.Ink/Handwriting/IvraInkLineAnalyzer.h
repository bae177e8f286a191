#pragma once
#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Ink/Handwriting/IInkRecognizer.h"

namespace Ivra::Ink {

class InkStrokeContainer;

enum class IvraInkAnalyzerState { None, Ready, Analyzing };

/// Turns a page's handwriting into lines of text.
/// Made by `MakeShared`.
class IvraInkLineAnalyzer : public std::enable_shared_from_this<IvraInkLineAnalyzer> {
 public:
  explicit IvraInkLineAnalyzer(std::shared_ptr<IInkRecognizer> recognizer) : _recognizer(std::move(recognizer)) {}

  IvraInkAnalyzerState State() const { return _state; }
  /// Of the last analysis, from the top; an empty text for a line that could not be read.
  const QStringList& RecognizedLines() const { return _lines; }
  /// Those that it took away, as they lay on one another.
  const std::vector<InkStroke>& TakenStrokes() const { return _taken; }

  /// For a new page: an analysis that is under way changes nothing more. The results stay: whoever awaited one that has
  /// just ended is still to read them.
  void Initialize();

  /// Removes the strokes of each line that gave a text; whether there was any. Gives up after five seconds.
  Task<bool> AnalyzeInkStrokesAsync(std::shared_ptr<InkStrokeContainer> container);

 private:
  /// Gives no texts at all when time runs out.
  Task<QStringList> readAsync(std::vector<InkLine> lines, std::stop_token run) const;

  std::shared_ptr<IInkRecognizer> _recognizer;
  IvraInkAnalyzerState _state = IvraInkAnalyzerState::None;
  std::vector<InkStroke> _taken;
  QStringList _lines;
  LatestRun _latest;
};

}  // namespace Ivra::Ink
