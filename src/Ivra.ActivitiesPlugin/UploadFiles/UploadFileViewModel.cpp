#include "Ivra.ActivitiesPlugin/UploadFiles/UploadFileViewModel.h"

#include "Ivra.Common/UI/ItemViewModelBase.h"
#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/StringExtensions.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::ActivitiesPlugin {
namespace {

constexpr qsizetype LongestName = 100;

}  // namespace

UploadFileViewModel::UploadFileViewModel(UploadFilesActivity::File file) : _file(std::move(file)) {
  _following = _file->Changed.Subscribe([this] { follow(); });
  follow();
}

void UploadFileViewModel::follow() {
  const Item& item = *_file->Item;
  SetName(Framework::Truncate(item.Name(), LongestName));
  SetExtensionIcon(item.ExtensionIcon());
  SetPreview(GetImageSource(item.Preview()));
  SetIsLoading(item.State() != Core::ItemState::Prepared && item.State() != Core::ItemState::Error);
  const bool isKnown = IsLoading() && _file->Progress;
  SetProgress(isKnown ? *_file->Progress : -1);
  SetProgressString(isKnown ? Framework::FormatValue(*_file->Progress, u"P0", Res::GetCurrentCulture()) : QString());
}

RelayCommand* UploadFileViewModel::ShowCommand() {
  return GetCheckCommand<QQuickItem*>("Show", [this](QQuickItem* button) {
    Resolve<ISessionService>()->ShowItem(_file->Item, Common::ItemViewModelBase::ShowSourceOf(button));
  });
}

}  // namespace Ivra::ActivitiesPlugin
