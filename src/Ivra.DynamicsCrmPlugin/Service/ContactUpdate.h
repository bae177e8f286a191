#pragma once
#include "Ivra.DynamicsCrmPlugin/Config/CrmConfigs.h"
#include "Ivra.DynamicsCrmPlugin/Service/DynamicsCrmHelper.h"

namespace Ivra::DynamicsCrmPlugin {

/// One meeting on its way into the CRM. It reads the project's data, and stores there which opportunity it has made.
class ContactUpdate {
 public:
  ContactUpdate(std::shared_ptr<DynamicsCrmHelper> helper, CrmAddresses crm, std::shared_ptr<IProject> project,
                UIProgress progress, std::stop_token token);

  /// Keep this object until it ends. Fails where the contact or the opportunity cannot be written.
  Task<ContactUpdateResult> RunAsync(std::vector<FilePath> files);

 private:
  Task<std::optional<DynamicsCrmSdk::Entity>> findOpportunityAsync();
  /// `owner` is whose opportunity an earlier export has made, if any.
  Task<> writeContactAsync(QUuid owner);
  Task<> updateOpportunityAsync(DynamicsCrmSdk::Entity known);
  Task<> createOpportunityAsync();
  Task<QStringList> writeNotesAsync(std::vector<FilePath> files);

  Task<std::vector<DynamicsCrmSdk::Entity>> findAsync(DynamicsCrmSdk::QueryExpression query);
  Task<QUuid> writeAsync(DynamicsCrmSdk::Entity record, std::optional<DynamicsCrmSdk::Entity> known,
                         std::vector<ValueKeyMapping> mappings);
  bool isCompanyLost() const;
  Task<QUuid> createAsync(DynamicsCrmSdk::Entity record);
  Task<QUuid> updateAsync(DynamicsCrmSdk::Entity changes);
  void report(const QString& message) const;

  const std::shared_ptr<DynamicsCrmHelper> _helper;
  const CrmAddresses _crm;
  const std::shared_ptr<IProject> _project;
  const UIProgress _progress;
  const std::stop_token _token;
  CrmExportConfig _config;

  QUuid _contact;
  QString _fullName;
  QUuid _opportunity;
  QStringList _refused;  // Values that did not arrive.
  QString _lastReason;   // Why a value or a note did not arrive.
};

}  // namespace Ivra::DynamicsCrmPlugin
