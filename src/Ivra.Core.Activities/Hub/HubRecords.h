#pragma once
#include <QString>
#include <optional>

#include "Ivra.Framework/Core/Json/Json.h"

// What SignalR's JSON protocol sends over a line: records that end with the character 0x1E.
namespace Ivra::Core::Activities {

/// What comes over the line breaks the protocol.
class HubProtocolException : public Exception {
 public:
  using Exception::Exception;
};

inline constexpr QChar RecordEnd(0x1E);
/// In characters.
inline constexpr qsizetype MaxRecordLength = 4 << 20;

/// Cuts records out of frames, of which each may hold several, or a part of one.
class HubRecordReader {
 public:
  void Append(QStringView frame) { _text += frame; }
  /// Without its end. Empty where none is whole yet. Throws for one that is too long.
  std::optional<QString> Next();

 private:
  QString _text;
  qsizetype _start = 0;     // Of the next record.
  qsizetype _searched = 0;  // No end lies between the start and here.
};

enum class HubRecordType { Invocation = 1, Completion = 3, Ping = 6, Close = 7 };

/// One record. What its type has no use for is empty.
struct HubRecord {
  /// May have any other value: such records are ignored.
  HubRecordType Type{};
  QString Target;
  JsonArray Arguments;
  QString InvocationId;
  Json Result;
  /// Null where there is none.
  QString Error;
  bool AllowReconnect = false;
};

/// Throws for what is no record.
HubRecord ParseHubRecord(QStringView text);

}  // namespace Ivra::Core::Activities
