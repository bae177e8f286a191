#include <gmock/gmock.h>

#include "Ivra.Core.Activities/Hub/HubRecords.h"

namespace Ivra::Core::Activities {
namespace {

QStringList recordsIn(const QStringList& frames) {
  HubRecordReader reader;
  QStringList records;
  for (const QString& frame : frames) {
    reader.Append(frame);
    while (const auto record = reader.Next()) records << *record;
  }
  return records;
}

TEST(HubRecordReader, FindsRecordsHoweverTheyAreCut) {
  const QStringList wanted{"{}", "é😀", "", "[1]"};
  const QString all = wanted.join(RecordEnd) + RecordEnd;
  EXPECT_EQ(recordsIn({all + "res", "t"}), wanted) << "all in one frame, and the beginning of another";
  EXPECT_EQ(recordsIn(all.split("")), wanted) << "each character in a frame of its own";
}

TEST(HubRecordReader, RefusesAnEndlessRecord) {
  const QString longest(MaxRecordLength, 'a');
  EXPECT_EQ(recordsIn({longest, RecordEnd}).size(), 1);
  EXPECT_THROW(recordsIn({longest, "a"}), HubProtocolException);
  EXPECT_THROW(recordsIn({longest + 'a' + RecordEnd}), HubProtocolException);
}

TEST(HubRecord, IsReadOrRefused) {
  const HubRecord event = ParseHubRecord(uR"({"type":1,"target":"addVote","arguments":["x",2],"streamIds":[]})");
  EXPECT_EQ(event.Target, "addVote");
  EXPECT_EQ(event.Arguments, (JsonArray{"x", 2}));
  EXPECT_TRUE(ParseHubRecord(uR"({"type":7,"allowReconnect":true})").AllowReconnect);
  EXPECT_EQ(ParseHubRecord(uR"({"type":3,"invocationId":"1","error":"no"})").Error, "no");
  EXPECT_NO_THROW(ParseHubRecord(u"{\"type\":99999999999}")) << "a type of the future";

  const struct {
    const char* Why;
    const char* Text;
  } damaged[] = {
      {"no JSON", "{"},
      {"no object", "[1]"},
      {"no type", "{}"},
      {"an event without a name", R"({"type":1,"arguments":[]})"},
      {"an event without arguments", R"({"type":1,"target":"a"})"},
      {"an answer to nothing", R"({"type":3,"result":1})"},
      {"an answer and a failure", R"({"type":3,"invocationId":"1","result":1,"error":"no"})"},
  };
  for (const auto& each : damaged) EXPECT_THROW(ParseHubRecord(QString(each.Text)), HubProtocolException) << each.Why;
}

}  // namespace
}  // namespace Ivra::Core::Activities
