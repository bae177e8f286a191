#include "Ivra.Core.Activities/Hub/HubRecords.h"

#include "Ivra.Framework/Core/Json/JsonText.h"

namespace Ivra::Core::Activities {

std::optional<QString> HubRecordReader::Next() {
  const qsizetype end = _text.indexOf(RecordEnd, _searched);
  if ((end < 0 ? _text.size() : end) - _start > MaxRecordLength)
    throw HubProtocolException("The hub has sent a record that is too long.");
  if (end < 0) {
    _text.remove(0, std::exchange(_start, 0));
    _searched = _text.size();
    return std::nullopt;
  }
  QString record = _text.mid(_start, end - _start);
  _start = _searched = end + 1;
  return record;
}

HubRecord ParseHubRecord(QStringView text) {
  const std::optional<Json> json = TryParseJson(text);
  const qint64* type = json ? (*json)["type"].AsInteger() : nullptr;
  if (!type) throw HubProtocolException("The hub has sent what is no record.");
  const auto textOf = [&](const char* name) {
    const QString* value = (*json)[name].AsString();
    return value ? *value : QString();
  };

  HubRecord record{.Type = std::in_range<int>(*type) ? static_cast<HubRecordType>(*type) : HubRecordType()};
  record.Error = textOf("error");
  record.InvocationId = textOf("invocationId");
  if (record.Type == HubRecordType::Invocation) {
    const JsonArray* arguments = (*json)["arguments"].AsArray();
    record.Target = textOf("target");
    if (record.Target.isEmpty() || !arguments) throw HubProtocolException("The hub has sent an event without a name.");
    record.Arguments = *arguments;
  } else if (record.Type == HubRecordType::Completion) {
    record.Result = (*json)["result"];
    if (record.InvocationId.isEmpty() || (!record.Error.isNull() && !record.Result.IsNull()))
      throw HubProtocolException("The hub has sent an answer that is none.");
  } else if (record.Type == HubRecordType::Close) {
    record.AllowReconnect = (*json)["allowReconnect"] == Json(true);
  }
  return record;
}

}  // namespace Ivra::Core::Activities
