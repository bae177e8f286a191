#pragma once
#include <QUrl>

#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.DynamicsCrmPlugin/ContactForm/ContactField.h"
#include "Ivra.Framework/Imaging/PictureSource.h"

namespace Ivra::DynamicsCrmPlugin {

class CrmContactFormViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  IVRA_READONLY_PROPERTY(Ivra::DynamicsCrmPlugin::ContactField*, FirstName, firstName, nullptr)
  IVRA_READONLY_PROPERTY(Ivra::DynamicsCrmPlugin::ContactField*, LastName, lastName, nullptr)
  IVRA_READONLY_PROPERTY(Ivra::DynamicsCrmPlugin::ContactField*, Email, email, nullptr)
  IVRA_READONLY_PROPERTY(Ivra::DynamicsCrmPlugin::ContactField*, PhoneNumber, phoneNumber, nullptr)
  IVRA_READONLY_PROPERTY(Ivra::DynamicsCrmPlugin::ContactField*, Organization, organization, nullptr)
  IVRA_READONLY_PROPERTY(Ivra::DynamicsCrmPlugin::ContactField*, Budget, budget, nullptr)
  /// "Budget (€)"
  Q_PROPERTY(QString budgetCurrency READ BudgetCurrency CONSTANT)
  /// Empty where the form leads to no page.
  IVRA_READONLY_PROPERTY(QString, ServerAddress, serverAddress)
  IVRA_READONLY_PROPERTY(Ivra::Framework::PictureSource, Background, background)
  IVRA_READONLY_PROPERTY(QColor, TitleForeground, titleForeground)
  /// Of the fields' names, and of what is typed in them.
  IVRA_READONLY_PROPERTY(QColor, TextBoxHeaderForeground, textBoxHeaderForeground)
  IVRA_READONLY_PROPERTY(QColor, TextBoxBorderBrush, textBoxBorderBrush)
  IVRA_READONLY_PROPERTY(QColor, TextBoxBackground, textBoxBackground)
  IVRA_COMMAND(OpenServerCommand, openServerCommand)

 public:
  static QString BudgetCurrency();

 private:
  void OnInitialize() override;
};

}  // namespace Ivra::DynamicsCrmPlugin
