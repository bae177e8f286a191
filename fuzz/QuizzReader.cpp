#include "Ivra.BasePlugin/Quizz/Model/QuizzSerializer.h"

/// What can be read is whole: it can be written, and read again.
extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
  using namespace Ivra::BasePlugin;
  try {
    Quizz quizz = QuizzSerializer::Deserialize(QByteArray(data, static_cast<qsizetype>(size)));
    quizz.Connect();
    for (const AnyQuizzPage& page : quizz.Pages) GetExportHeaders(page);
    QuizzSerializer::Deserialize(QuizzSerializer::Serialize(quizz));
  } catch (const QuizzSerializer::QuizzException&) {
  }
  return 0;
}
