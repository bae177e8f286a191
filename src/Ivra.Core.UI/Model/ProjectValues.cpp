// The values to which a project's content refers.
#include "Ivra.Core.UI/Model/Authors.h"
#include "Ivra.Core.UI/Model/Project.h"
#include "Ivra.Core.UI/Model/UserInfoHelper.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Clock.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Universes/IProjectFileInfo.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"
#include "Ivra.Sdk/Universes/IUniverseSource.h"

namespace Ivra::Core::UI {
namespace {

namespace Keys = Sdk::DataProviderKeys;

constexpr Logger logger{"Project"};

const MetadataContainer& nothing() {
  static const MetadataContainer empty;
  return empty;
}

QVariant ifValid(const QDateTime& time) { return time.isValid() ? time : QVariant(); }

}  // namespace

void Project::SetData(JsonObject values) {
  const MetadataContainer restored(std::move(values));
  _data.Reset(&restored);
}

const MetadataContainer& Project::UniverseData() const {
  const auto root = UniverseRootItem();
  return root ? root->Data() : nothing();
}

const MetadataContainer& Project::UniverseMetadata() const {
  const auto root = UniverseRootItem();
  return root ? root->Metadata() : nothing();
}

void Project::AddDataProviders(const std::vector<std::shared_ptr<IDataProvider>>& providers) {
  for (const auto& provider : providers) _providers[provider->Key()] = provider;
  if (_description.CreatedBy.isEmpty()) _description.CreatedBy = CurrentUsers();
}

UserInfos Project::CurrentUsers() const { return UserInfoHelper::GetUserInfo(_providers); }

const IDataProvider* Project::findProvider(const QString& key) const {
  if (key == Keys::Project) return this;
  if (key == Keys::Universe) return UniverseInfo().get();
  return _providers.value(key).get();
}

QVariant Project::FindValue(const QString& name, QMetaType wanted) const {
  const QString key = name.toLower();
  const auto& file = LastSavedFileInfo();
  if (key == u"name") return Name();
  if (key == u"universe") return UniverseInfo()->Name();
  if (key == u"source" && UniverseInfo()->Source()) return UniverseInfo()->Source()->Name();
  if (key == u"createdby") return AuthorOf(CreatedBy());
  if (key == u"lastmodifiedby") return AuthorOf(LastModifiedBy());
  if (key == u"created" && file) return ifValid(file->ItemDate());
  if (key == u"lastmodified" && file) return ifValid(file->DateModified());
  if (key == u"now") {
    const QDateTime now = Clock::Current().Now();
    return wanted == QMetaType::fromType<QString>()
               ? QVariant(Framework::FormatValue(now, u"G", Res::GetCurrentCulture()))
               : QVariant(now);
  }
  return {};
}

void Project::visitData(const QString& expression, const Item* context, const DataVisitor& visitor) const {
  const auto askProvider = [&](const QString& path) {
    const IDataProvider* const provider = findProvider(path.section(u'.', 0, 0));
    return provider && visitor.Provider(*provider, path.section(u'.', 1));
  };
  const auto ask = [&](const QString& key) {
    const auto begins = [&](QStringView prefix) { return key.startsWith(prefix, Qt::CaseInsensitive); };
    if (begins(u"kova.")) return askProvider(key.section(u'.', 1));
    if (begins(u"project.") || begins(u"universe.")) return askProvider(key);
    return visitor.Container(_data, key) || (context && visitor.Container(context->Data(), key)) ||
           visitor.Container(UniverseData(), key);
  };

  if (expression.trimmed().isEmpty()) return;
  try {
    for (const QString& alternative : expression.split(u'?', Qt::SkipEmptyParts))
      if (ask(alternative)) return;
  } catch (...) {
    logger.Warn(Format("invalid data key: \"{0}\"", expression), std::current_exception());
  }
}

}  // namespace Ivra::Core::UI
