#include "Ivra.DynamicsCrmPlugin/Service/ContactUpdate.h"

#include <QMimeDatabase>

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ProjectDataKeys.h"
#include "Ivra.DynamicsCrmPlugin/Service/CrmKeys.h"
#include "Ivra.DynamicsCrmPlugin/Service/ProjectAttributes.h"
#include "Ivra.DynamicsCrmSdk/ServiceFaults.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/Disk/Disk.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

using namespace DynamicsCrmSdk;
using enum DynamicsCrmServiceResultsType;
namespace Keys = Core::ProjectDataKeys;

constexpr Logger logger{"DynamicsCrmHelper"};
/// No CRM takes a larger note, and it is sent from memory.
constexpr qint64 LargestNote = 256 << 20;
/// The service's reference calls it a telephone number, and some CRMs have a company's name there.
constexpr auto Company = "company";

/// Whether the service has surely not done what it was asked. After a cut line, nobody knows.
bool IsRefusal(const std::exception_ptr& failure) {
  try {
    std::rethrow_exception(failure);
  } catch (const OrganizationServiceFault&) {
    return true;
  } catch (const ServiceCallException& call) {
    return call.Status >= 300 && call.Status < 500;
  } catch (const CrmException&) {
    return true;  // Nothing was sent.
  } catch (...) {
    return false;
  }
}

QString SubjectOf(QString fileName) {
  if (fileName.startsWith('_')) fileName.remove(0, 1);
  return fileName.count('.') == 1 ? fileName.section('.', 0, 0) : QString("");
}

/// Whom the project means, of all who have that name: the owner of its opportunity, or else who has its email. Somebody
/// without an email may be the same person. Somebody with another one is not, and must not lose it.
std::optional<Entity> ChooseContact(const std::vector<Entity>& namesakes, const QUuid& owner, const QString& email) {
  const auto emailOf = [](const Entity& each) { return each.GetAttributeValue<QString>("emailaddress1").trimmed(); };
  const std::function<bool(const Entity&)> signs[] = {
      [&](const Entity& each) { return each.Id == owner; },
      [&](const Entity& each) { return !email.isEmpty() && emailOf(each).compare(email, Qt::CaseInsensitive) == 0; },
      [&](const Entity& each) { return email.isEmpty() || emailOf(each).isEmpty(); }};
  for (const auto& sign : signs)
    if (const auto found = std::ranges::find_if(namesakes, sign); found != namesakes.end()) return *found;
  return std::nullopt;
}

/// Runs on the pool. The file is read when the note is sent.
Entity MakeNote(const FilePath& file, const QUuid& opportunity) {
  if (Disk::Stat(file).value_or(Disk::Entry()).Size > LargestNote)
    throw CrmException(OperationFailed, Res::Get("Crm.TooLarge"));
  const QString name = file.Name();
  const QMimeType type = QMimeDatabase().mimeTypeForFile(name, QMimeDatabase::MatchExtension);
  const bool isKnown = !type.isDefault() || name.endsWith(".kova", Qt::CaseInsensitive);
  Entity note("annotation");
  note.SetAttributeValue("subject", SubjectOf(name));
  note.SetAttributeValue("documentbody", Base64File{file});
  note.SetAttributeValue("mimetype", isKnown ? type.name() : QString(""));
  note.SetAttributeValue("filename", name);
  note.SetAttributeValue("objectid", EntityReference{.Id = opportunity, .LogicalName = "opportunity"});
  return note;
}

}  // namespace

ContactUpdate::ContactUpdate(std::shared_ptr<DynamicsCrmHelper> helper, CrmAddresses crm,
                             std::shared_ptr<IProject> project, UIProgress progress, std::stop_token token)
    : _helper(std::move(helper)),
      _crm(std::move(crm)),
      _project(std::move(project)),
      _progress(std::move(progress)),
      _token(std::move(token)) {
  if (const auto universe = _project->UniverseRootItem())
    _config = universe->Metadata().GetValue<CrmExportConfig>("crmExportConfig");
}

Task<ContactUpdateResult> ContactUpdate::RunAsync(std::vector<FilePath> files) {
  if (!_crm.AreKnown()) throw CrmException(MissingCrmData, Res::Get("Crm.NoAddress"));
  const std::optional<Entity> earlier = co_await findOpportunityAsync();
  const QUuid owner = earlier ? earlier->GetAttributeValue<EntityReference>("parentcontactid").Id : QUuid();
  co_await writeContactAsync(owner);
  co_await (earlier && owner == _contact ? updateOpportunityAsync(*earlier) : createOpportunityAsync());
  const QStringList missing = co_await writeNotesAsync(std::move(files));
  QStringList notSent = _refused + missing;
  notSent.removeDuplicates();  // A contact and an opportunity may both have refused it.
  QStringList details;
  if (!notSent.isEmpty()) details << Res::Format("CrmHelper.NotSent", notSent.join(", "));
  if (!_lastReason.isEmpty()) details << _lastReason;
  if (!missing.isEmpty()) co_return {OperationFailed, details.join('\n')};
  co_return {OperationSucceeded, details.join('\n'),
             QUrl(Format("{0}/main.aspx?etn=opportunity&id={1}&pagetype=entityrecord", _crm.Server,
                         _opportunity.toString(QUuid::WithoutBraces)))};
}

/// The one that an earlier export of this project has made.
Task<std::optional<Entity>> ContactUpdate::findOpportunityAsync() {
  const QUuid stored = QUuid::fromString(_project->Data().GetValue(Keys::DynamicsCrmOpportunity, ""));
  if (stored.isNull()) co_return std::nullopt;
  report(Res::Get("CrmHelper.RetrieveOpportunity"));
  QueryExpression byId("opportunity", {.AllColumns = true});
  byId.Criteria.Conditions = {{"opportunityid", ConditionOperator::Equal, AttributeValue(stored)}};
  const std::vector<Entity> found = co_await findAsync(byId);
  co_return found.empty() ? std::nullopt : std::optional(found.front());
}

Task<> ContactUpdate::writeContactAsync(QUuid owner) {
  const QString lastName = _project->Data().GetValue(Keys::LastName, "").trimmed();
  const QString firstName = _project->Data().GetValue(Keys::FirstName, "").trimmed();
  if (lastName.isEmpty() || firstName.isEmpty()) throw CrmException(MissingCrmData, Res::Get("CrmHelper.NoName"));

  report(Res::Get("CrmHelper.RetrieveContact"));
  QueryExpression byName("contact", {.AllColumns = true});
  byName.Criteria.Conditions = {{"lastname", ConditionOperator::Equal, AttributeValue(lastName)},
                                {"firstname", ConditionOperator::Equal, AttributeValue(firstName)}};
  const QString email = _project->Data().GetValue(Keys::Email, "").trimmed();
  const std::optional<Entity> known = ChooseContact(co_await findAsync(byName), owner, email);
  _fullName = known ? known->GetAttributeValue<QString>("fullname") : QString();
  report(Res::Format("CrmHelper.UpdateContact", _fullName));
  if (_fullName.isEmpty()) _fullName = firstName + ' ' + lastName;

  Entity contact("contact", known ? known->Id : QUuid());
  if (!known) {
    contact.SetAttributeValue("firstname", firstName);
    contact.SetAttributeValue("lastname", lastName);
  }
  _contact = co_await writeAsync(contact, known, _config.ContactMapping);
}

Task<> ContactUpdate::updateOpportunityAsync(Entity known) {
  _opportunity = known.Id;
  report(Res::Format("CrmHelper.UpdateOpportunity", known.GetAttributeValue<QString>("name")));
  co_await writeAsync(Entity("opportunity", _opportunity), known, _config.OpportunityMapping);
}

Task<> ContactUpdate::createOpportunityAsync() {
  Entity opportunity("opportunity");
  const QString subject = _project->Data().GetValue(CrmKeys::MeetingSubject, "");
  const QString name = subject.isEmpty() ? Res::Format("CrmHelper.MeetingName", _fullName) : subject;
  opportunity.SetAttributeValue("name", name);
  opportunity.SetAttributeValue("parentcontactid",
                                EntityReference{.Id = _contact, .LogicalName = "contact", .Name = _fullName});
  report(Res::Format("CrmHelper.CreateOpportunity", name));

  const auto remember = [this](const QUuid& id) {
    _project->Data().SetValue(Keys::DynamicsCrmOpportunity, id.toString(QUuid::WithoutBraces));
  };
  // With an id of ours, the next export finds the record even where this one's answer is lost.
  opportunity.Id = QUuid::createUuid();
  std::exception_ptr failure;
  try {
    _opportunity = co_await writeAsync(opportunity, std::nullopt, _config.OpportunityMapping);
  } catch (...) {
    failure = std::current_exception();
  }
  if (failure && !IsRefusal(failure)) remember(opportunity.Id);
  if (failure) std::rethrow_exception(failure);
  remember(_opportunity);
}

/// Gives the names of those that did not arrive. One at a time is in memory.
Task<QStringList> ContactUpdate::writeNotesAsync(std::vector<FilePath> files) {
  QStringList missing;
  for (const FilePath& file : files) {
    ThrowIfStopped(_token);
    report(Res::Format("CrmHelper.CreateNote", file.Name()));
    try {
      co_await createAsync(
          co_await RunInBackground([file, opportunity = _opportunity] { return MakeNote(file, opportunity); }));
    } catch (const Exception&) {
      missing << file.Name();
      _lastReason = Explain(std::current_exception()).what();
    }
  }
  co_return missing;
}

Task<std::vector<Entity>> ContactUpdate::findAsync(QueryExpression query) {
  const auto found =
      co_await _helper->AskAsync(_crm, [&](const auto& way) { return way.RetrieveMultipleAsync(query, _token); });
  if (!found) throw ServiceCallException(200, "The CRM gave no list.");
  co_return found->Entities;
}

/// Adds the project's values to a new record, or to the changes of a known one. Nobody knows whether the CRM has the
/// attributes that it didn't show: where it refuses the record, that goes once more without them, and they follow one
/// by one.
Task<QUuid> ContactUpdate::writeAsync(Entity record, std::optional<Entity> known,
                                      std::vector<ValueKeyMapping> mappings) {
  Entity mapped;
  UpdateEntityFromProjectData(mapped, _project->Data(), mappings);
  Entity whole = record;
  QStringList doubtful;
  for (const auto& [name, value] : mapped.Attributes) {
    if (record.Contains(name)) continue;
    const bool isKnown = known && known->Contains(name);
    if (!isKnown && name == Company) {
      if (isCompanyLost()) _refused << Res::Get("CrmForm.Organization");
      continue;
    }
    whole.SetAttributeValue(name, value);
    if (isKnown)
      record.SetAttributeValue(name, value);
    else
      doubtful << name;
  }
  const auto send = [&](const Entity& entity) { return known ? updateAsync(entity) : createAsync(entity); };
  try {
    co_return co_await send(whole);
  } catch (const OrganizationServiceFault&) {  // After a cut line, the record may be there.
    if (doubtful.isEmpty()) throw;
  }
  logger.Warn(Format("The {0} is sent again without {1}.", record.LogicalName, doubtful.join(", ")));
  record.Id = co_await send(record);
  for (const QString& name : doubtful) {
    Entity change(record.LogicalName, record.Id);
    change.SetAttributeValue(name, *whole.Attributes.Find(name));
    try {
      co_await updateAsync(change);
    } catch (const Exception&) {
      if (!IsRefusal(std::current_exception())) throw;  // A silent CRM would be waited for at each value.
      _refused << name;
      _lastReason = Explain(std::current_exception()).what();
    }
  }
  co_return record.Id;
}

/// Whether there is one, and the universe sends it in no other way.
bool ContactUpdate::isCompanyLost() const {
  const auto sendsIt = [](const ValueKeyMapping& mapping) {
    return mapping.ValueKey.compare(QLatin1String(Keys::Organization), Qt::CaseInsensitive) == 0;
  };
  return !_project->Data().GetValue(Keys::Organization, "").isEmpty() &&
         std::ranges::none_of(_config.OpportunityMapping, sendsIt);
}

Task<QUuid> ContactUpdate::createAsync(Entity record) {
  const QString kind = record.LogicalName;
  try {
    const QUuid id = co_await _helper->AskAsync(_crm, [&](const auto& way) { return way.CreateAsync(record, _token); });
    if (id.isNull()) throw ServiceCallException(200, "The CRM gave no id.");
    co_return id;
  } catch (const Exception&) {
    logger.Error(Format("Create Entity failed {0}: {1}", kind, LogText(std::current_exception())));
    throw;
  }
}

Task<QUuid> ContactUpdate::updateAsync(Entity changes) {
  if (changes.Attributes.IsEmpty()) co_return changes.Id;
  try {
    co_await _helper->AskAsync(_crm, [&](const auto& way) { return way.UpdateAsync(changes, _token); });
    co_return changes.Id;
  } catch (const Exception&) {
    logger.Error(Format("Update Entity failed {0}: {1}", changes.LogicalName, LogText(std::current_exception())));
    throw;
  }
}

void ContactUpdate::report(const QString& message) const {
  ThrowIfStopped(_token);
  if (_progress) _progress->Report(message);
}

}  // namespace Ivra::DynamicsCrmPlugin
