#include "Ivra.Core.UI/Storage/Internal/SessionRecord.h"

#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Framework/Core/Json/JsonHelper.h"

namespace Ivra::Core::UI {

SessionRecord SessionRecord::Of(const UI::Project& project) {
  return {.Project = ProjectMetaData::Of(project), .IsOutdated = project.IsOutdated(), .IsKiosk = project.IsKiosk};
}

SessionRecord SessionRecord::Parse(QByteArrayView text) {
  auto record = JsonHelper::Deserialize<SessionRecord>(text);
  record.Project = ProjectMetaData::Parse(text);
  return record;
}

QByteArray SessionRecord::Print() const {
  JsonObject all = ParseJsonObject(Project.Print());
  all.Merge(*ToJson(*this, JsonHelper::SerializerSettings).AsObject());
  return PrintJson(all, JsonFormat::Indented);
}

}  // namespace Ivra::Core::UI
