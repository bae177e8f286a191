/*
 * Reads lines of handwriting through the C functions of Tesseract, which are looked up by name at
 * run time. Each line is redrawn with a uniform pen as a grey picture and given to an `Engine`
 * that lives for one call of `RecognizeAsync`. The engine needs its steps in order: create, start
 * a language, set the mode, then for each picture set it, get the text and ask for the confidence.
 * A doubtful text comes back empty, so there is one text for each line.
 */
#include "Ivra.Ink/Handwriting/TesseractRecognizer.h"

#include <QLibrary>
#include <QPainter>
#include <QRegularExpression>

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Ink/Drawing/RasterizeInk.h"

namespace Ivra::Ink {
namespace {

/// Black on white, and at one size and weight, whatever pen wrote it.
QImage pictureOf(const InkLine& line) {
  constexpr double height = 48, mostWidth = 4000, weight = 4.5, margin = 16;  // In pixels.
  const QRectF bounds = BoundsOf(line);
  // The tighter limit wins. Writing 100 high and 2000 wide gets 0.48 from its height; at 20000
  // wide it gets 0.2 from its width.
  const double scale = std::min(height / bounds.height(), mostWidth / bounds.width());

  InkLine clean;
  // The drawing multiplies by the scale again, so the pen is 4.5 pixels wide at any scale.
  const InkDrawingAttributes pen{.Size = QSizeF(weight, weight) / scale, .IgnorePressure = true};
  for (const InkStroke& stroke : line)
    clean.emplace_back(std::vector(stroke.Points().begin(), stroke.Points().end()), pen);
  const QRect area = (QRectF(bounds.topLeft() * scale, bounds.size() * scale) + (QMarginsF() + margin)).toAlignedRect();

  QImage picture(area.size(), QImage::Format_RGB32);
  picture.fill(Qt::white);
  QPainter(&picture).drawImage(0, 0, RasterizeInk(clean, {scale, area}));
  return picture.convertToFormat(QImage::Format_Grayscale8);
}

/// The engine finds letters in any doodle: of a house it reads "SN", or "[o]".
bool isWriting(const QString& text, int confidence) {
  constexpr int leastConfidence = 60;  // Of 100.
  // Two letters or digits must stand side by side: "ok" passes, "a b" does not. The "SN" above
  // would pass too, so only its confidence can rule it out.
  static const QRegularExpression word(R"([\p{L}\p{N}]{2})");
  return confidence >= leastConfidence && text.contains(word);
}

/// One instance of the engine, on one thread, through its C interface.
class Engine {
 public:
  explicit Engine(QLocale::Language language) {
    // Its own threads spin while they wait, which makes it far slower on a busy machine.
    if (_library.resolve("omp_set_max_active_levels")) call<void>("omp_set_max_active_levels", 0);
    _api = {call<void*>("TessBaseAPICreate"), [this](void* api) { call<void>("TessBaseAPIDelete", api); }};
    // French falls back on English where its data is missing; other languages go straight to
    // English.
    const bool isReady = (language == QLocale::French && start("fra")) || start("eng");
    if (!isReady) throw NotSupportedException("No language for reading handwriting is installed.");
    call<void>("TessBaseAPISetPageSegMode", _api.get(), singleLine);
  }

  QString Read(const QImage& grey) {
    // One byte for each pixel, as `pictureOf` makes them. Rows may be padded, so their length in
    // bytes is passed apart from the width.
    call<void>("TessBaseAPISetImage", _api.get(), grey.constBits(), grey.width(), grey.height(), 1,
               static_cast<int>(grey.bytesPerLine()));
    const auto* bytes = call<const char*>("TessBaseAPIGetUTF8Text", _api.get());
    const QString text = QString::fromUtf8(bytes).simplified();
    // The library allocated the text and has to free it, which may happen only after the copy
    // above.
    call<void>("TessDeleteText", bytes);
    return isWriting(text, call<int>("TessBaseAPIMeanTextConf", _api.get())) ? text : QString();
  }

 private:
  static constexpr int singleLine = 7;

  bool start(const char* language) {
    const char* const defaultFolder = nullptr;
    return call<int>("TessBaseAPIInit3", _api.get(), defaultFolder, language) == 0;
  }

  // The cast checks nothing, so `Result` and the argument types must match the C function exactly.
  // That is why callers convert to `int` where needed.
  template <class Result, class... Args>
  Result call(const char* name, Args... args) {
    const QFunctionPointer function = _library.resolve(name);
    if (!function) throw NotSupportedException("Handwriting cannot be read: " + _library.errorString());
    return reinterpret_cast<Result (*)(Args...)>(function)(args...);
  }

  // Declared before `_api` so that it outlives it, as the deleter looks up a function here. The
  // deleter also holds `this`, so an engine must stay where it was made.
  QLibrary _library{"tesseract", 5};
  std::shared_ptr<void> _api;
};

}  // namespace

Task<QStringList> TesseractRecognizer::RecognizeAsync(std::vector<InkLine> lines, QLocale::Language language,
                                                      std::stop_token token) {
  return RunInBackground([lines = std::move(lines), language, token] {
    // Made within the background work, so that loading the language does not hold up the caller.
    Engine engine(language);
    QStringList texts;
    for (const InkLine& line : lines) {
      // A stop takes effect between lines; a line that has been begun is read to its end.
      ThrowIfStopped(token);
      texts += engine.Read(pictureOf(line));
    }
    return texts;
  });
}

}  // namespace Ivra::Ink
