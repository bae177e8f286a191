#include "Ivra.Core.UI/Storage/Package/ProjectMetaData.h"

#include <QCryptographicHash>

#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core/IvraUri.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Json/JsonHelper.h"
#include "Ivra.Sdk/Project/PagesId.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"

namespace Ivra::Core::UI {
namespace {

struct StoredVersion : Platform::PackageVersion {
  static void Fields(auto& field, auto& self) {
    field("Major", self.Major);
    field("Minor", self.Minor);
    field("Build", self.Build);
    field("Revision", self.Revision);
  }
};

struct VersionForm {
  static std::optional<Platform::PackageVersion> Read(const Json& json) { return TryFromJson<StoredVersion>(json); }
  static Json Write(const Platform::PackageVersion& version) {
    return ToJson(StoredVersion{version}, JsonHelper::SerializerSettings);
  }
};

/// "2024-05-17T10:30:00.25+00:00": no zeros at the end of the fraction, and an offset also where it is none.
struct TimeForm {
  static std::optional<QDateTime> Read(const Json& json) { return TryFromJson<QDateTime>(json); }
  static Json Write(const QDateTime& time) {
    static const QRegularExpression idleZeros(R"(\.?0+(?=[Z+-][\d:]*$))");
    return ToJson(time).ToText().remove(idleZeros).replace(u'Z', "+00:00");
  }
};

struct StoredMetaData : ProjectMetaData {
  /// Where early versions had the name.
  JsonObject Project;

  static void Fields(auto& field, auto& self) {
    field("AppVersion", self.AppVersion, VersionForm{});
    field("FileVersion", self.FileVersion);
    field("UId", self.UId);
    field("CreationTime", self.CreationTime, TimeForm{});
    field("LastAccessTime", self.LastAccessTime, TimeForm{});
    field("LastWriteTime", self.LastWriteTime, TimeForm{});
    field("ThemeColor", self.ThemeColor);
    field("Name", self.Name);
    field("PagesId", self.PagesId);
    field("FolderId", self.FolderId);
    field("Saves", self.Saves);
    field("Project", self.Project);
    field("CreatedBy", self.CreatedBy);
    field("LastModifiedBy", self.LastModifiedBy);
  }
};

/// A project that was saved before there were such letters has the same ones each time, or its pages would forget all
/// until it is saved anew.
QString pagesIdOf(const QDateTime& creation) {
  if (!creation.isValid()) return {};
  const QByteArray hash =
      QCryptographicHash::hash(QByteArray::number(creation.toMSecsSinceEpoch()), QCryptographicHash::Sha256);
  QString letters;
  for (const char byte : hash.first(8)) letters += QChar(u'a' + static_cast<uchar>(byte) % 26);
  return letters;
}

}  // namespace

ProjectMetaData ProjectMetaData::Of(const Project& project) {
  const QDateTime now = Clock::Current().Now();
  const UserInfos users = project.CurrentUsers();
  return {.AppVersion = Platform::ApplicationPackage::Current().Version,
          .FileVersion = Version + (project.IsFutureVersion() ? 1 : 0),  // Recovered, it still is one.
          .UId = MakeUId(project, *project.UniverseInfo(), project.Name()),
          .CreationTime = project.CreationTime(),
          .LastAccessTime = now,
          .LastWriteTime = now,
          .ThemeColor = ColorHelper::ToHexa(project.Theme().BaseColor, /*withAlpha=*/true),
          .Name = project.Name(),
          .PagesId = project.FindData<QString>(Sdk::PagesId).value_or(QString()),
          .CreatedBy = project.CreatedBy().isEmpty() ? users : project.CreatedBy(),
          .LastModifiedBy = users};
}

QString ProjectMetaData::MakeUId(const Project& project, const Sdk::IUniverseInfo& universe, const QString& name) {
  const bool isSubstitute = universe.IsEmpty() && !project.MissingUniverse().isEmpty();
  return IvraUri::MakeUId(isSubstitute ? project.MissingUniverse() : universe.UId(), name);
}

ProjectMetaData ProjectMetaData::Parse(QByteArrayView text) {
  StoredMetaData stored = JsonHelper::Deserialize<StoredMetaData>(text);
  if (stored.Name.isEmpty()) stored.Name = stored.Project["Name"].ToText();
  if (stored.PagesId.isEmpty()) stored.PagesId = pagesIdOf(stored.CreationTime);
  if (stored.Saves.isEmpty()) stored.Saves = {QString::number(stored.LastWriteTime.toMSecsSinceEpoch())};
  return std::move(stored);
}

ProjectMetaData ProjectMetaData::Salvage(const QByteArray& text) {
  const auto find = [&](const QString& member) {
    const QRegularExpression value('"' + member + R"_(":\s*"([^"]*)")_");
    return value.match(QString::fromUtf8(text)).captured(1);
  };
  ProjectMetaData meta{.UId = find("UId"), .PagesId = find("PagesId")};
  meta.Name = IvraUri::GetUnescapedPart(meta.UId, 3);
  return meta;
}

QByteArray ProjectMetaData::Rename(QByteArrayView text, const QString& name) {
  JsonObject original = ParseJsonObject(text);
  auto stored = FromJson<StoredMetaData>(original);
  stored.UId = IvraUri::MakeUId(stored.UniverseUId(), name);
  stored.Name = name;

  // Our record gives the order. The original has the finer times, and whatever a later version has added.
  JsonObject renamed = *ToJson(stored, JsonHelper::SerializerSettings).AsObject();
  original.Remove("UId");
  original.Remove("Name");
  for (const auto& [member, value] : original) renamed.Set(member, value);
  return PrintJson(renamed, JsonFormat::Indented);
}

QByteArray ProjectMetaData::Print() const { return JsonHelper::Serialize(StoredMetaData{*this, {}}); }

QString ProjectMetaData::UniverseUId() const { return IvraUri::GetRootParts(UId, 3).value_or(QString()); }

}  // namespace Ivra::Core::UI
