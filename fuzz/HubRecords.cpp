// The reader of what the audience's hub sends. It finds the same records however the text is cut into frames.
#include "Ivra.Core.Activities/Hub/HubRecords.h"

using namespace Ivra::Core::Activities;

namespace {

// Takes out all finished records after each piece, and drops an unfinished rest. Ten characters in
// frames of four arrive as 4, 4 and 2. The frame size must be at least 1, or the loop would not
// advance.
QStringList recordsIn(QStringView text, qsizetype frameSize) {
  HubRecordReader reader;
  QStringList records;
  for (qsizetype start = 0; start < text.size(); start += frameSize) {
    reader.Append(text.mid(start, frameSize));
    while (const std::optional<QString> record = reader.Next()) records << *record;
  }
  return records;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size == 0) return 0;
  const QString text = QString::fromUtf8(reinterpret_cast<const char*>(data) + 1, static_cast<qsizetype>(size) - 1);
  const QStringList records = recordsIn(text, std::max<qsizetype>(1, text.size()));
  // The first byte only chooses the frame size, from 1 to 16: 37 gives 1 + 5 = 6.
  if (recordsIn(text, 1 + data[0] % 16) != records) qFatal("Frames change what was said.");
  for (const QString& each : records) {
    try {
      const HubRecord record = ParseHubRecord(each);
      if (record.Type == HubRecordType::Invocation && record.Target.isEmpty()) qFatal("An event without a name.");
    } catch (const HubProtocolException&) {
    }
  }
  return 0;
}
