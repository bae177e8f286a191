// What stands beside a universe's items: "_meta.json", "_meta.txt", "_data.csv", and links. The input is tried as each.
#include "Ivra.Core/Metadata/EncodingHelper.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Core/Resources/ItemLinks.h"
#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Storage/StorageItemExtensions.h"
#include "Ivra.Framework/Storage/TextCoding.h"
#include "Support.h"

using namespace Ivra;

namespace {

/// Reads all that is there by its own keys, and writes it again.
void use(const MetadataContainer& values) {
  MetadataContainer copy;
  for (const auto& value : values.GetDirectValues()) {
    std::ignore = values.GetValue<double>(value.first);
    Fuzz::TryTo([&] { copy.SetValue(value.first, value.second); });  // A name may look like a pattern.
  }
  copy.Merge(values, true);
  std::ignore = copy.GetTransformed([](const QString& name) { return std::optional(name); });
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  const QByteArray bytes = Fuzz::BytesOf(data, size);
  MetadataContainer pairs, rows;
  const auto lines = Framework::ParseKeyValueLines(Framework::DecodeText(bytes));
  std::ignore = Core::ItemLinks::Read(lines);
  for (const auto& line : lines) Fuzz::TryTo([&] { pairs.AddInitialValue(line.first, line.second); });
  use(pairs);
  rows.SetCsvData(Framework::SplitLines(Core::EncodingHelper::Decode(bytes)), ";");
  use(rows);
  Fuzz::TryTo([&] {
    const JsonObject object = Framework::ParseJsonObject(bytes);
    if (Framework::ParseJsonObject(PrintJson(object)) != object) qFatal("A text does not come back as it was read.");
    MetadataContainer values;
    values.SetJsonObject(object);
    use(values);
  });
  return 0;
}
