// The readers of what a CRM answers: records, lists of them, and faults.
#include "Ivra.DynamicsCrmSdk/Records/Entity.h"
#include "Ivra.DynamicsCrmSdk/ServiceFaults.h"
#include "Ivra.DynamicsCrmSdk/Utilities/XmlElement.h"
#include "Support.h"

using namespace Ivra;
using namespace Ivra::DynamicsCrmSdk;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  Fuzz::TryTo([&] {
    const XmlElement answer = XmlElement::Parse(Fuzz::BytesOf(data, size));
    // The root itself is tried as well, so an input needs no envelope around it to reach the
    // readers.
    std::vector<const XmlElement*> found{&answer};
    // Two namespaces with three names each make six searches, which all append to the same list.
    for (const QLatin1String space : {Namespaces::Services, Namespaces::Contracts})
      for (const char* name : {"RetrieveResult", "RetrieveMultipleResult", "OrganizationServiceFault"})
        answer.FindAll(space, QLatin1String(name), found);
    for (const XmlElement* element : found) {
      // Each reader has its own attempt, so one that refuses the element doesn't keep the others
      // from it. The entity is also written again.
      Fuzz::TryTo([&] {
        XmlText written;
        Entity::LoadFromXml(*element).ToValueXml(written);
      });
      Fuzz::TryTo([&] { EntityCollection::LoadFromXml(*element); });
      Fuzz::TryTo([&] { OrganizationServiceFault::LoadFromXml(*element); });
    }
  });
  return 0;
}
