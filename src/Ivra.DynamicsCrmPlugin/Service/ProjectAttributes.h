#pragma once
#include "Ivra.DynamicsCrmPlugin/Config/CrmConfigs.h"
#include "Ivra.DynamicsCrmSdk/Records/Entity.h"

namespace Ivra::Core {
class MetadataContainer;
}

// A record's values as a project keeps them. Numbers and texts are plain. Amounts, options, references, times and ids
// are objects that tell their type, so that they go back as what they were; "value" is what the project shows of them.
namespace Ivra::DynamicsCrmPlugin {

/// Null for what no project keeps: nothing, bytes, lists of records.
Json ToProjectValue(const DynamicsCrmSdk::AttributeValue& value);

/// `crmValueType` is that of the mapping. A number of a kind that no request can carry becomes a text.
DynamicsCrmSdk::AttributeValue FromProjectValue(const Json& value, const QString& crmValueType);

/// An amount as somebody writes it in the current language or, where it is none in that, with a point.
std::optional<DynamicsCrmSdk::Decimal> ParseAmount(const QString& text);

/// Gives the record every mapped value that the project has.
void UpdateEntityFromProjectData(DynamicsCrmSdk::Entity& entity, const Core::MetadataContainer& data,
                                 const std::vector<ValueKeyMapping>& mappings);

}  // namespace Ivra::DynamicsCrmPlugin
