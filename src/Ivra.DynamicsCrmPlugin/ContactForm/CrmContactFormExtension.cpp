#include "Ivra.DynamicsCrmPlugin/ContactForm/CrmContactFormExtension.h"

#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Metadata/DefaultMetadata.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.DynamicsCrmPlugin/Config/CrmSettings.h"
#include "Ivra.DynamicsCrmPlugin/Service/CrmKeys.h"
#include "Ivra.Framework/Core/Ioc.h"

namespace Ivra::DynamicsCrmPlugin {
namespace {

constexpr double Portrait = 0.75;

}  // namespace

/// A card with somebody on it.
const QString CrmContactFormExtension::Icon =
    "M2 4 L22 4 L22 20 L2 20 Z M4 6 L4 18 L20 18 L20 6 Z "
    "M8 8 L10 8 L11 9 L11 11 L10 12 L8 12 L7 11 L7 9 Z M5.5 16 L5.5 15 L7 13.5 L11 13.5 L12.5 15 L12.5 16 Z "
    "M14 9 L19 9 L19 10.5 L14 10.5 Z M14 12 L19 12 L19 13.5 L14 13.5 Z";

void CrmContactFormExtension::Setup(Item& item) {
  item.InitialAspectRatio = Portrait;
  item.NoRoundedCorner = true;
}

Task<> CrmContactFormExtension::PrepareAsync(ItemProgressInfo) {
  const auto item = shared_from_this();
  const auto sideFile = item->Metadata().GetFileResource(Core::DefaultMetadata::Background.Name);
  _background = ImageInfo::Of(sideFile ? sideFile->File() : nullptr);
  const bool hasSize = _background && co_await _background->EnsureSizeLoadedAsync();
  if (!hasSize) _background = nullptr;
  const QSizeF size = hasSize ? _background->Size()->toSizeF() : QSizeF(Portrait, 1);
  item->InitialAspectRatio = size.width() / size.height();
}

CrmAddresses CrmContactFormExtension::Addresses() const {
  const auto settings = Resolve<ISettings>();
  const auto read = [&](const char* key, const Sdk::Setting<QString>& fallback) {
    return TidyAddress(GetItem().Metadata().GetValue<QString>(key, settings->Get(fallback)));
  };
  return {read(CrmKeys::ServerAddress, CrmSettings::ServerAddress),
          read(CrmKeys::OrganizationUri, CrmSettings::OrganizationUri)};
}

}  // namespace Ivra::DynamicsCrmPlugin
