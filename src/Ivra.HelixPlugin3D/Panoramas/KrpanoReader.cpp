/*
 * Reads a krpano tour in two stages. ReadAsync mends and parses the tour and its includes, then
 * lets Builder turn them into scenes, whose meshes and hotspots still carry addresses and names.
 * ResolveAsync later takes one such scene and looks up the files, folders and items behind them.
 * Parsing and building run in the background, and the scenes come from the main tour alone, while
 * the includes add texts and styles.
 */
#include "Ivra.HelixPlugin3D/Panoramas/KrpanoReader.h"

#include <QHash>
#include <QTextDocumentFragment>
#include <QUrl>

#include "Ivra.Core/Images/ImageInfo.h"
#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Text/Interpolate.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.HelixPlugin3D/Panoramas/Internal/Conditions.h"
#include "Ivra.HelixPlugin3D/Panoramas/Internal/Pictures.h"
#include "Ivra.HelixPlugin3D/Panoramas/Internal/UrlHelper.h"
#include "Ivra.HelixPlugin3D/Panoramas/Krpanos/KrpanoSerializer.h"

namespace Ivra::HelixPlugin3D::KrpanoReader {
namespace {

using namespace Krpanos;

constexpr Logger logger{"KrpanoReader"};

/// Tours in the wild have bare "&" in their texts, entities that are HTML's, and numbers that were left empty. What is
/// sound stays in its column.
QString mendText(QString text) {
  // An empty number is blanked out with as many spaces as it had characters, six for lat="", so
  // that the text behind it doesn't shift.
  for (const char* empty : {R"(lat="")", R"(lng="")", R"(heading="")"})
    text.replace(empty, QString(static_cast<qsizetype>(qstrlen(empty)), ' '));
  // Whole CDATA blocks are matched first, and so their "&" never comes up as a match of its own.
  // Outside them the five entities of XML and numeric references pass. "&eacute;" becomes
  // "&amp;eacute;", which the parser reads back as "&eacute;" for decodeEntities to handle later.
  static const QRegularExpression bareOrData(R"(<!\[CDATA\[.*?\]\]>|&(?!(?:amp|lt|gt|quot|apos|#\d+|#x[0-9a-fA-F]+);))",
                                             QRegularExpression::DotMatchesEverythingOption);
  return Framework::ReplaceMatches(text, bareOrData, [](const QRegularExpressionMatch& match) {
    return match.capturedLength() > 1 ? match.captured() : QStringLiteral("&amp;");  // In data, an "&" is only itself.
  });
}

/// Of "&eacute;" or "&#233;". Empty where it names none.
QString characterOf(const QString& entity) {
  if (!entity.startsWith("&#")) return QTextDocumentFragment::fromHtml(entity).toPlainText();
  // Expects the closing ";" that the pattern in decodeEntities demands. "&#233;" leaves the digits
  // "233", and "&#xE9;" leaves "E9"; both are "é".
  const bool isHexadecimal = entity[2].toLower() == 'x';
  const QString digits = entity.sliced(isHexadecimal ? 3 : 2).chopped(1);
  const char32_t code = digits.toUInt(nullptr, isHexadecimal ? 16 : 10);
  // Zero, surrogates and numbers above the last code point name no character. "&#9999999;"
  // therefore yields an empty text, and decodeEntities keeps the entity as it was written.
  const bool isCharacter = code > 0 && code <= 0x10FFFF && !QChar::isSurrogate(code);
  return isCharacter ? QString::fromUcs4(&code, 1) : QString();
}

/// "&eacute;" and its like become the characters that they name. Tags stay as they are.
QString decodeEntities(const QString& text) {
  static const QRegularExpression entity(R"(&(#\d{1,7}|#[xX][0-9a-fA-F]{1,6}|[A-Za-z][A-Za-z0-9]{1,31});)");
  return Framework::ReplaceMatches(text, entity, [](const QRegularExpressionMatch& match) {
    const QString meaning = characterOf(match.captured());
    return meaning.isEmpty() ? match.captured() : meaning;
  });
}

// The first of several equal names wins. The pointer leads into the list, so it holds only as long
// as the list is left alone.
template <class T>
const T* findNamed(const std::vector<T>& list, const QString& name) {
  const auto found = std::ranges::find(list, name, &T::Name);
  return found == list.end() ? nullptr : &*found;
}

/// The tour and those that it includes, in their order.
class Builder {
 public:
  explicit Builder(std::vector<Krpano> tours) : _tours(std::move(tours)) {}

  // The titles of all scenes must be known before the first hotspot is built, since a hotspot may
  // lead to a later scene and loses its target if that name isn't in the table. Where names differ
  // only in case, the first scene gives the title. There must be at least one tour.
  std::vector<KvScene> Build() {
    for (const Scene& scene : _tours.front().Scenes) {
      const QString key = scene.Name.toLower();
      if (!_titles.contains(key)) _titles[key] = titleOf(scene);
    }
    std::vector<KvScene> scenes;
    for (const Scene& scene : _tours.front().Scenes)
      scenes.push_back({.Name = scene.Name, .Hotspots = hotspotsOf(scene), .Meshes = meshesOf(scene)});
    return scenes;
  }

 private:
  QString titleOf(const Scene& scene) const {
    if (!scene.Title.isEmpty()) return decodeEntities(scene.Title);
    if (scene.TitleId.isEmpty()) return {};
    // The main tour stands first, so its texts come before those of the includes.
    for (const Krpano& tour : _tours)
      for (const Data& data : tour.Data)
        if (data.Name.contains(scene.TitleId)) return decodeEntities(data.Text);
    return {};
  }

  std::vector<KvHotspot> hotspotsOf(const Scene& scene) const {
    std::vector<KvHotspot> hotspots;
    for (const HotSpot& spot : scene.HotSpots) {
      if (spot.Name.contains("vr", Qt::CaseInsensitive)) continue;  // The buttons for virtual reality.
      KvHotspot hotspot{.Model = spot, .TargetSceneName = targetOf(spot, scene)};
      if (!_titles.contains(hotspot.TargetSceneName.toLower())) hotspot.TargetSceneName.clear();
      const bool leadsOn = !hotspot.TargetSceneName.isEmpty() || !spot.LinkedItem.isEmpty();
      // A spot that leads nowhere and says nothing has no use in the scene.
      if (!leadsOn && spot.Description.isEmpty()) continue;
      hotspot.Title = _titles.value(hotspot.TargetSceneName.toLower());
      // Entities are decoded first, because they end in ";" themselves. "Caf&eacute;;Open" becomes
      // "Café" and "Open" on two lines; the other way round the entity would be torn apart.
      hotspot.Description = decodeEntities(spot.Description).replace(';', '\n');
      hotspot.VisualUrl = visualOf(spot);
      hotspots.push_back(std::move(hotspot));
    }
    return hotspots;
  }

  static QString targetOf(const HotSpot& spot, const Scene& scene) {
    if (!spot.LinkedScene.isEmpty()) return spot.LinkedScene;
    QString script = spot.OnClick;
    // A text with no call in it is the name of one of the scene's actions, whose content is then
    // searched instead. An unknown name leaves an empty script and thus no target.
    if (!script.contains(';') && !script.contains('(') && !script.contains("loadscene")) {
      const Action* const action = findNamed(scene.Actions, script);
      script = action ? action->Content : QString();
    }
    // Finds "scene_2" in "loadscene(scene_2);" wherever that call stands in the script. Without a
    // match the capture is null, and the hotspot gets no target scene.
    static const QRegularExpression load(R"(loadscene\((?<SceneName>[A-Za-z0-9_]+)\);)");
    return load.match(script).captured("SceneName");
  }

  QString visualOf(const HotSpot& spot) const {
    // The hotspot's own address goes before that of its style. The first tour that has the style
    // decides, even if the style gives no address.
    if (!spot.Url.isEmpty() || spot.Style.isEmpty()) return spot.Url;
    for (const Krpano& tour : _tours)
      if (const Style* const style = findNamed(tour.Styles, spot.Style)) return style->Url;
    return {};
  }

  static const Image* imageOf(const Scene& scene) {
    // An only picture is taken without a look at its conditions, as there is nothing to choose
    // from. Among several, the first that suits wins.
    if (scene.Images.size() == 1) return &scene.Images.front();
    for (const Image& image : scene.Images)
      if (IsDeviceAccepted(image.Devices) && MatchesCondition(image.If)) return &image;
    logger.Error("Can't find a compatible image which matches all the conditions (devices and if).");
    return nullptr;
  }

  // Takes the level that is 1024 wide, or else the widest: 512, 1024 and 2048 give 1024, but 512,
  // 2048 and 4096 give 4096. The list must not be empty, since the result of the search is
  // dereferenced.
  static const Level& levelOf(const Image& image) {
    constexpr int preferred = 1024;
    const auto found = std::ranges::find(image.Levels, preferred, &Level::TiledImageWidth);
    return found != image.Levels.end() ? *found : *std::ranges::max_element(image.Levels, {}, &Level::TiledImageWidth);
  }

  static std::vector<KvMesh> meshesOf(const Scene& scene) {
    std::vector<KvMesh> meshes;
    try {
      const Image* const image = imageOf(scene);
      if (!image) return meshes;
      // Levels count if the picture is marked as multires or has no meshes of its own. Otherwise
      // its direct meshes are used and the levels ignored.
      const bool isLevelled = !image->Levels.empty() && (image->MultiRes || image->Meshes.empty());
      const Level* const level = isLevelled ? &levelOf(*image) : nullptr;
      for (const Mesh& mesh : level ? level->Meshes : image->Meshes) {
        KvMesh resolved{.Model = mesh};
        if (level && UrlHelper::ContainsVerticalOrHorizontalIndices(mesh.Url)) {
          resolved.IsMultiRes = true;
          resolved.BaseIndex = image->BaseIndex;
          // A tile size on the picture overrules the level's; 0 means that the picture gives none.
          resolved.TileSize = image->TileSize > 0 ? image->TileSize : level->TileSize;
          resolved.TileWidth = level->TiledImageWidth;
          resolved.TileHeight = level->TiledImageHeight;
        }
        meshes.push_back(std::move(resolved));
      }
    } catch (const Exception&) {
      // A malformed condition ends up here too. The scene is kept, only without meshes, so that
      // one bad picture doesn't cost the whole tour.
      logger.Error("Can't read image.", std::current_exception());
    }
    return meshes;
  }

  // The main tour is first, then its includes. The helpers hand out pointers into this list, so it
  // must not change while scenes are built.
  std::vector<Krpano> _tours;
  QHash<QString, QString> _titles;  // By the scenes' names in lower case.
};

Task<std::optional<Krpano>> readDocumentAsync(std::shared_ptr<IIvraFile> file) {
  const QString text = co_await file->ReadTextAsync();
  co_return co_await RunInBackground([text] { return KrpanoSerializer::Deserialize(mendText(text)); });
}

/// What becomes of a scene for which somebody has prepared a folder of its own, "<name>.panorama".
Item* preparedFolderOf(const KvScene& scene, const Item& panorama) {
  for (const auto& child : panorama.Content()) {
    const auto& resource = child->Resource();
    // A nameless scene is ruled out, or else a folder called just ".panorama" would count as its
    // own.
    if (resource && resource->Folder() && !scene.Name.isEmpty() &&
        Framework::IsSameName(resource->StoreItem->Name(), scene.Name + ".panorama"))
      return child.get();
  }
  return nullptr;
}

}  // namespace

Task<std::vector<KvScene>> ReadAsync(std::shared_ptr<IIvraFile> tour, std::shared_ptr<IIvraFolder> folder) {
  std::vector<Krpano> tours{(co_await readDocumentAsync(tour)).value_or(Krpano())};
  // A copy, because the loop appends to the tours: when that vector grows, a reference into its
  // first element would dangle. Only the main tour's includes are followed, not those of an
  // included tour.
  const std::vector<Include> includes = tours.front().Includes;
  for (const Include& include : includes) {
    try {
      const auto file = co_await UrlHelper::GetFileFromUrlAsync(include.Url, folder);
      if (!file) continue;
      if (auto included = co_await readDocumentAsync(file)) tours.push_back(std::move(*included));
    } catch (const Exception&) {
      logger.Error("Can't read included krpanos", std::current_exception());
    }
  }
  co_return co_await RunInBackground(
      [tours = std::move(tours)]() mutable { return Builder(std::move(tours)).Build(); });
}

Task<KvScene> ResolveAsync(KvScene scene, std::shared_ptr<Item> panorama) {
  const std::shared_ptr<IIvraFolder> folder = panorama->Resource()->Folder();
  Item* const prepared = preparedFolderOf(scene, *panorama);
  for (KvMesh& mesh : scene.Meshes) {
    // Meshes made by FindCubePictures already have their files.
    if (mesh.ResourceFile) continue;
    const QString url = mesh.Model.Url;
    if (prepared) {
      const bool isSphere = mesh.Model.Kind == MeshKind::Sphere;
      // Built afresh, so the tile settings read from the tour are dropped: they don't describe the
      // prepared pictures. The "%s.jpg" set below makes GetFileFromSideAsync look for one letter
      // per face, such as "f.jpg".
      mesh = {.Model = mesh.Model, .ResourceFolder = prepared->Resource()->Folder()};
      if (isSphere)
        mesh.ResourceFile = FindSpherePicture(*prepared);
      else
        mesh.Model.Url = "%s.jpg";
    } else if (UrlHelper::ContainsFaceSide(url) || UrlHelper::ContainsVerticalOrHorizontalIndices(url)) {
      // A pattern names no single file, so just the folder is kept until a face or tile is asked
      // for.
      mesh.ResourceFolder = co_await UrlHelper::GetFolderFromUrlAsync(url, folder);
    } else {
      mesh.ResourceFile = co_await UrlHelper::GetFileFromUrlAsync(url, folder);
    }
  }
  for (KvHotspot& hotspot : scene.Hotspots) {
    // A target scene goes before a linked item.
    if (hotspot.TargetSceneName.isEmpty() && !hotspot.Model.LinkedItem.isEmpty()) {
      // The look-up cuts an anchor off, so it gets an empty one: names may hold a "#".
      const QString link = QUrl::fromPercentEncoding(hotspot.Model.LinkedItem.toUtf8()) + '#';
      hotspot.TargetItem = panorama->TryFindRelativeItem(link);
    }
    if (hotspot.VisualUrl.isEmpty()) continue;
    // A picture in the panorama's metadata with the same stem takes the place of the one that the
    // tour names.
    const auto sideFile = panorama->Metadata().GetFileResource(StemOf(hotspot.VisualUrl.section('/', -1)));
    hotspot.Visual = ImageInfo::Of(sideFile && sideFile->File()
                                       ? sideFile->File()
                                       : co_await UrlHelper::GetFileFromUrlAsync(hotspot.VisualUrl, folder));
  }
  co_return scene;
}

}  // namespace Ivra::HelixPlugin3D::KrpanoReader
