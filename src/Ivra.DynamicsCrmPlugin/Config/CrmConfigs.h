#pragma once
#include "Ivra.Framework/Core/Json/JsonConvert.h"

// What a universe may say about its CRM items, in place of these defaults. Letter case never counts in the names.
namespace Ivra::DynamicsCrmPlugin {

/// An attribute of a CRM's record, and the key of the project's data that belongs to it.
struct ValueKeyMapping {
  QString CrmAttributeKey;
  QString ValueKey;
  /// "Money" sends a number as an amount. With any other type, values stay what they are.
  QString CrmValueType = "string";

  static void Fields(auto& field, auto& self) {
    field("CrmAttributeKey", self.CrmAttributeKey);
    field("ValueKey", self.ValueKey);
    field("CrmValueType", self.CrmValueType);
  }
};

/// The attributes that tell one found record from another.
struct ResultsDisplay {
  QString TitleAttributeKey = "fullname";
  QString Field1AttributeKey = "EMailAddress1";
  QString Field2AttributeKey = "Address1_City";

  static void Fields(auto& field, auto& self) {
    field("TitleAttributeKey", self.TitleAttributeKey);
    field("Field1AttributeKey", self.Field1AttributeKey);
    field("Field2AttributeKey", self.Field2AttributeKey);
  }
};

/// A search item's "crmsearch": which records it looks for.
struct CrmSearchConfig {
  QString EntityType = "Lead";
  /// What the item calls such a record. Empty for its own word.
  QString SearchLeadLabel;
  QStringList SearchAttributes{"firstname", "lastname", "companyname", "EMailAddress1", "address1_city"};
  DynamicsCrmPlugin::ResultsDisplay ResultsDisplay;

  static void Fields(auto& field, auto& self) {
    field("EntityType", self.EntityType);
    field("SearchLeadLabel", self.SearchLeadLabel);
    field("SearchAttributes", self.SearchAttributes);
    field("ResultsDisplay", self.ResultsDisplay);
  }
};

/// A search item's "crmimport": what the project gets of a record.
struct CrmImportConfig {
  std::vector<ValueKeyMapping> Mapping{{"Subject", "crm.meetingsubject"},
                                       {"FirstName", "firstname"},
                                       {"LastName", "lastname"},
                                       {"JobTitle", "crm.manager.job"},
                                       {"EMailAddress1", "email"},
                                       {"MobilePhone", "phoneNumber"},
                                       {"CompanyName", "organization"},
                                       {"WebSiteUrl", "crm.company.website"},
                                       {"Address1_Line1", "crm.company.adress.street1"},
                                       {"Address1_Line2", "crm.company.adress.street2"},
                                       {"Address1_Line3", "crm.company.adress.street3"},
                                       {"Address1_City", "crm.company.adress.city"},
                                       {"Address1_PostalCode", "crm.company.adress.postcode"},
                                       {"Address1_Country", "crm.company.adress.country"}};

  static void Fields(auto& field, auto& self) { field("Mapping", self.Mapping); }
};

/// A universe's "crmExportConfig": what the CRM gets of a project.
struct CrmExportConfig {
  std::vector<ValueKeyMapping> OpportunityMapping{{"budgetamount", "finance.budget", "Money"}};
  std::vector<ValueKeyMapping> ContactMapping{
      {"emailaddress1", "email"}, {"telephone1", "phoneNumber"}, {"company", "organization"}};

  static void Fields(auto& field, auto& self) {
    field("OpportunityMapping", self.OpportunityMapping);
    field("ContactMapping", self.ContactMapping);
  }
};

}  // namespace Ivra::DynamicsCrmPlugin
