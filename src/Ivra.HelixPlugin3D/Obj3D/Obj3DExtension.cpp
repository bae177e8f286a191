#include "Ivra.HelixPlugin3D/Obj3D/Obj3DExtension.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Colors/ColorHelper.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Imaging/Imaging.h"
#include "Ivra.Framework/Imaging/PictureCache.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"
#include "Ivra.HelixPlugin3D/Obj3D/Project/Obj3DModelsPool.h"
#include "Ivra.HelixPlugin3D/Obj3D/SkyBox.h"

namespace Ivra::HelixPlugin3D {
namespace {

constexpr QColor fallbackColor{0xDC, 0xE1, 0xE1};

std::shared_ptr<IIvraFile> defaultBackground() {
  return FileAt(FilePath(":/Ivra/HelixPlugin3D/Assets/DefaultObjBackground.svg"));
}

bool isPartOfAModel(const Item& item) {
  const auto parent = item.Parent();
  if (!parent || !parent->Resource()) return false;
  return std::ranges::any_of(ModelFormats(), [&](const ModelFormat& format) {
    return parent->Resource()->StoreExtension.compare(format.Extension, Qt::CaseInsensitive) == 0;
  });
}

std::shared_ptr<IIvraFile> sideFileOf(const Item& item, const QString& name) {
  const auto resource = item.Metadata().GetFileResource(name);
  return resource ? resource->File() : nullptr;
}

Task<SharedPicture> readPictureAsync(std::shared_ptr<IIvraFile> file) {
  return Framework::ReadPictureAsync(std::move(file), [](QIODevice& device) {
    return ToScenePicture(DecodeImage(device, Framework::PictureCache::LongestSide));
  });
}

}  // namespace

void Obj3DExtension::Setup(Item& item) {
  item.InitialAspectRatio = 1.5;
  item.CanAnnotate = false;
  item.CanExportAsFile = false;
  item.CanCapture = true;

  // The materials beside an OBJ file are no text for visitors.
  const auto isOne = [](const Resource& file, QStringView extension) {
    return file.File() && file.StoreExtension.compare(extension, Qt::CaseInsensitive) == 0;
  };
  const auto folder = item.Parent() ? item.Parent()->Resource() : nullptr;
  if (!folder || !item.Resource() || !isOne(*item.Resource(), u".obj")) return;
  for (const auto& other : folder->Children)
    if (isOne(*other, u".mtl")) other->IsShadow = true;
}

Task<> Obj3DExtension::PrepareAsync(ItemProgressInfo) {
  const auto item = shared_from_this();
  if (isPartOfAModel(*item)) co_return;  // The folder's model reads it.
  chooseBackdrop();
  DisableShadow = item->Metadata().GetValue("obj3D.disableShadow", false);
  Obj3DModelsPool::Instance().Models[Obj3DModelsPool::KeyOf(*item)] = std::make_shared<Obj3DModel>();
}

void Obj3DExtension::chooseBackdrop() {
  const Item& item = GetItem();
  Skybox = sideFileOf(item, "skybox");
  if (!Skybox) Background = sideFileOf(item, "background");
  if (Skybox || Background) return;
  const QString color = item.Metadata().GetValue("obj3D.backgroundcolor", "");
  if (!color.isEmpty())
    BackgroundColor =
        ColorHelper::ParseFriendlyString(color).value_or(ColorHelper::ParseHexa(color).value_or(fallbackColor));
  else
    Background = defaultBackground();
}

Task<SceneBackdrop> Obj3DExtension::readBackdropAsync() {
  const auto self = SharedFrom(this);
  SceneBackdrop backdrop{.Color = BackgroundColor.isValid() ? BackgroundColor : fallbackColor};
  try {
    if (Skybox) backdrop.Sky = co_await ReadSkyBoxAsync(Skybox);
    if (Background) backdrop.Picture = co_await readPictureAsync(Background);
    co_return backdrop;
  } catch (const Exception&) {
    Logger("Obj3DExtension").Warn("The backdrop of a 3D model cannot be read.", std::current_exception());
  }
  backdrop.Picture = co_await readPictureAsync(defaultBackground());
  co_return backdrop;
}

}  // namespace Ivra::HelixPlugin3D
