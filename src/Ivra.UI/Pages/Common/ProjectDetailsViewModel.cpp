#include "Ivra.UI/Pages/Common/ProjectDetailsViewModel.h"

#include "Ivra.Core.UI/Model/Authors.h"
#include "Ivra.Core.UI/Services/Sources/UniverseService.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Universes/IUniverseInfo.h"

namespace Ivra::UI {
namespace {

/// "Created on 12/24/2026 by Ada". Empty where the date is not known.
QString byWhomAndWhen(const QString& key, const QDateTime& time, const QString& author) {
  return time.isValid() ? Res::Format(key, Format("{0:d}", time), author) : QString();
}

}  // namespace

QString ProjectDetailsViewModel::Name() const {
  if (_project && !_project->Name().isEmpty()) return _project->Name();
  if (_info && !_info->Name.isEmpty()) return _info->Name;
  if (File() && !File()->Name().isEmpty()) return File()->Name();
  return Res::Get("Common.ProjectDetailsViewModel.ProjectDefaultName");
}

QString ProjectDetailsViewModel::Universe() const {
  const auto universe = _project ? _project->UniverseInfo() : File() ? File()->Universe() : nullptr;
  return universe ? universe->FriendlyName() : Res::Get("Common.ProjectDetailsViewModel.UniverseDefaultName");
}

QString ProjectDetailsViewModel::SourceName() const {
  const auto source = File() ? Resolve<UniverseService>()->GetSourceByPath(File()->UId()) : nullptr;
  return source && !source->Name().isEmpty() ? source->Name() : "Local";
}

QString ProjectDetailsViewModel::CreatedBy() const {
  return Core::UI::AuthorOf(_project ? _project->CreatedBy() : _info ? _info->CreatedBy : UserInfos());
}

QString ProjectDetailsViewModel::LastModifiedBy() const {
  return Core::UI::AuthorOf(_project ? _project->LastModifiedBy() : _info ? _info->LastModifiedBy : UserInfos());
}

QDateTime ProjectDetailsViewModel::CreationTime() const {
  return (File() ? File()->ItemDate() : _info ? _info->CreationTime : QDateTime()).toLocalTime();
}

QDateTime ProjectDetailsViewModel::LastWriteTime() const {
  return (File() ? File()->DateModified() : _info ? _info->LastWriteTime : QDateTime()).toLocalTime();
}

QString ProjectDetailsViewModel::Description() const { return Name() + '\n' + DescriptionWithoutName(); }

QString ProjectDetailsViewModel::DescriptionWithoutName() const {
  QStringList lines{Res::Get("Common.ProjectDetailsViewModel.Universe") + " : " + Universe(),
                    IsOnlyHere() ? Res::Get("Common.ProjectDetailsViewModel.OnlyHere")
                                 : Res::Get("Common.ProjectDetailsViewModel.StoredIn") + ' ' + SourceName(),
                    byWhomAndWhen("Common.ProjectDetailsViewModel.CreationDate", CreationTime(), CreatedBy()),
                    byWhomAndWhen("Common.ProjectDetailsViewModel.LastWriteDate", LastWriteTime(), LastModifiedBy())};
  lines.removeAll(QString());
  return lines.join('\n');
}

void ProjectDetailsViewModel::SetStored(std::shared_ptr<IProjectFileInfo> file, std::optional<ProjectInfo> info) {
  _file = std::move(file);
  _info = std::move(info);
  Refresh();
}

void ProjectDetailsViewModel::Refresh() { RaiseAllPropertyChanged(); }

}  // namespace Ivra::UI
