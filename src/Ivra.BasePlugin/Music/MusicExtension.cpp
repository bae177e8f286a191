#include "Ivra.BasePlugin/Music/MusicExtension.h"

#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Framework/Storage/IIvraFile.h"

namespace Ivra::BasePlugin {

Task<> MusicExtension::PrepareAsync(ItemProgressInfo) {
  const auto self = SharedFrom(this);
  const std::optional<IvraMusicProperties> music = co_await RequireFile()->GetMusicPropertiesAsync();
  _cover = co_await GetStillAsync(1000);
  const QSize size = _cover ? _cover->Size().value_or(QSize()) : QSize();
  SetFacts(size.isEmpty() ? QSize(300, 300) : size, music ? music->Duration : 0ms);
}

}  // namespace Ivra::BasePlugin
