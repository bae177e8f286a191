#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormViewModel.h"

#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/ProjectDataKeys.h"
#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormExtension.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Web/WebAddress.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

namespace Keys = Core::ProjectDataKeys;
constexpr double HighestBudget = 10'000'000;

}  // namespace

QString CrmContactFormViewModel::BudgetCurrency() {
  return Res::Format("CrmForm.Budget", Framework::CurrencySymbol(Res::GetCurrentCulture()));
}

void CrmContactFormViewModel::OnInitialize() {
  const auto project = Instance().Project();
  const auto& metadata = Instance().Metadata();
  const bool canWrite = !Instance().RenderOnly();
  const auto field = [&](const char* key) { return new ContactField(project, key, canWrite, this); };
  SetFirstName(field(Keys::FirstName));
  SetLastName(field(Keys::LastName));
  SetEmail(field(Keys::Email));
  SetPhoneNumber(field(Keys::PhoneNumber));
  SetOrganization(field(Keys::Organization));
  SetBudget(new BudgetField(project, metadata.GetValue("crm.form.maxbudget", HighestBudget), canWrite, this));
  for (ContactField* each : {FirstName(), LastName(), Email(), PhoneNumber(), Organization(), Budget()}) each->Leave();

  const auto color = [&](const char* key, const QColor& fallback) {
    return ColorHelper::ParseHexa(metadata.GetValue(key, "")).value_or(fallback);
  };
  SetTitleForeground(color("crm.form.titleForeground", Theme().DarkDarkColor));
  SetTextBoxHeaderForeground(color("crm.form.textBoxHeaderForeground", Theme().DarkDarkColor));
  SetTextBoxBorderBrush(color("crm.form.textBoxBorderBrush", Theme().BaseColor));
  SetTextBoxBackground(color("crm.form.textBoxBackground", Qt::white));

  const auto form = Instance().Item()->Extension<CrmContactFormExtension>();
  if (!form) return;
  SetBackground(GetImageSource(form->Background()));
  if (const QString address = form->Addresses().Server; IsWebAddress(QUrl(address))) SetServerAddress(address);
}

RelayCommand* CrmContactFormViewModel::OpenServerCommand() {
  return GetCheckCommand("Crm.OpenServer", [this] { return Session()->OpenNativeUrl(ServerAddress()); });
}

}  // namespace Ivra::DynamicsCrmPlugin
