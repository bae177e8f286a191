#pragma once
#include <QLocale>
#include <QStringList>
#include <stop_token>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Ink/Strokes/InkStroke.h"

namespace Ivra::Ink {

/// The strokes of one line of writing.
using InkLine = std::vector<InkStroke>;

/// Reads handwriting.
class IInkRecognizer {
 public:
  virtual ~IInkRecognizer() = default;

  /// One text a line, empty where it reads nothing. English stands in for a language that it does not know.
  virtual Task<QStringList> RecognizeAsync(std::vector<InkLine> lines, QLocale::Language language,
                                           std::stop_token token) = 0;
};

}  // namespace Ivra::Ink
