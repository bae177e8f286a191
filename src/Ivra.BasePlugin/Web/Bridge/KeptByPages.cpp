#include "Ivra.BasePlugin/Web/Bridge/KeptByPages.h"

#include "Ivra.BasePlugin/Web/IWebViewCoreContext.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Sdk/Project/IItemInstance.h"
#include "Ivra.Sdk/Project/IProject.h"

namespace Ivra::BasePlugin {
namespace {

constexpr qint64 longestNumber = 24;

qint64 sizeOf(QStringView text) {
  qint64 size = 2;
  for (const QChar letter : text)
    size += letter < u' ' ? 6 : letter == u'"' || letter == u'\\' ? 2 : letter < u'\x80' ? 1 : 3;
  return size;
}

}  // namespace

qint64 PrintedSize(const Json& value) {
  if (const QString* text = value.AsString()) return sizeOf(*text);
  qint64 size = 2;
  if (const JsonObject* object = value.AsObject()) {
    for (const auto& [name, member] : *object) size += sizeOf(name) + PrintedSize(member) + 2;
  } else if (const JsonArray* array = value.AsArray()) {
    for (const Json& each : *array) size += PrintedSize(each) + 1;
  } else {
    return longestNumber;
  }
  return size;
}

qint64 KeptByPages(const Sdk::IProject& project) {
  qint64 size = PrintedSize(project.Data().GetInternalStore());
  for (const auto& instance : project.AllInstances())
    if (instance->Item()->Extension<IWebViewCoreContext>()) size += PrintedSize(instance->Data().GetInternalStore());
  return size;
}

}  // namespace Ivra::BasePlugin
