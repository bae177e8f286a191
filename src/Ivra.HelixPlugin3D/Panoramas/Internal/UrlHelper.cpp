/*
 * Turns a tour's addresses into relative paths and looks them up in a folder. The look-ups share
 * one clean-up, which drops a root placeholder, turns backslashes into slashes and cuts one
 * leading slash. An address with "%s" or tile indices is a pattern, not a file: its folder is
 * fetched first, and the name for one face or tile is then built from the address's last part.
 */
#include "Ivra.HelixPlugin3D/Panoramas/Internal/UrlHelper.h"

#include "Ivra.Framework/Storage/IIvraFolder.h"

namespace Ivra::HelixPlugin3D::UrlHelper {
namespace {

constexpr std::array roots{"%FIRSTXML%", "%CURRENTXML%", "%SWFPATH%", "%HTMLPATH%", "%BASEDIR%", "%$VARIABLE%"};
constexpr auto side = "%s";
constexpr std::array columns{"%h", "%x", "%u", "%c"};
constexpr std::array rows{"%v", "%y", "%r"};

/// All of them stand for the tour's folder.
QString checkUrl(QString url) {
  const auto root = std::ranges::find_if(roots, [&](const char* each) { return url.startsWith(each); });
  if (root != roots.end()) url.remove(*root);
  // Comes before the test for a leading slash, so that "%SWFPATH%\panos\a.jpg" ends as
  // "panos/a.jpg".
  url.replace('\\', '/');
  return url.startsWith('/') ? url.sliced(1) : url;
}

QString fileName(const QString& url) { return checkUrl(url).section('/', -1); }

// The letters stand in the order of FaceType's values, which must run from 0 to 5. A change to
// that enum's order would fetch the wrong faces without any error.
QChar letterOf(FaceType face) { return QLatin1String("fublrd")[static_cast<int>(face)]; }

bool containsAny(const QString& url, const auto& placeholders) {
  return std::ranges::any_of(placeholders, [&](const char* each) { return url.contains(each); });
}

void replaceFirst(QString& name, const auto& placeholders, int index) {
  const auto used = std::ranges::find_if(placeholders, [&](const char* each) { return name.contains(each); });
  if (used != placeholders.end()) name.replace(*used, QString::number(index));
}

}  // namespace

Task<std::shared_ptr<IIvraFile>> GetFileFromUrlAsync(QString url, std::shared_ptr<IIvraFolder> folder) {
  if (url.isEmpty() || url.contains('?') || !folder) co_return nullptr;
  const auto found = co_await folder->TryGetWrittenItemAsync(checkUrl(url));
  co_return found ? found->AsFile() : nullptr;
}

Task<std::shared_ptr<IIvraFolder>> GetFolderFromUrlAsync(QString url, std::shared_ptr<IIvraFolder> folder) {
  if (url.isEmpty() || url.contains('?') || !folder) co_return nullptr;
  // "panos/hall_%s.jpg" gives "panos". A bare "hall_%s.jpg" gives an empty path, which means the
  // folder itself.
  const QString path = checkUrl(url).section('/', 0, -2);
  if (path.isEmpty()) co_return folder;
  const auto found = co_await folder->TryGetWrittenItemAsync(path);
  co_return found ? found->AsFolder() : nullptr;
}

Task<std::shared_ptr<IIvraFile>> GetFileFromSideAsync(QString url, FaceType face, std::shared_ptr<IIvraFolder> folder) {
  QString name = fileName(url);
  if (!folder || !name.contains(side)) co_return nullptr;
  const auto found = co_await folder->TryGetWrittenItemAsync(name.replace(side, letterOf(face)));
  co_return found ? found->AsFile() : nullptr;
}

bool ContainsFaceSide(const QString& url) { return url.contains(side); }

bool ContainsVerticalOrHorizontalIndices(const QString& url) {
  return containsAny(url, columns) || containsAny(url, rows);
}

// For "hall_%v_%h.jpg", horizontal 3 and vertical 2 give "hall_2_3.jpg". The numbers aren't
// padded, and a "%s" stays in the name.
QString NameOfTile(const QString& url, int horizontal, int vertical) {
  QString name = fileName(url);
  replaceFirst(name, columns, horizontal);
  replaceFirst(name, rows, vertical);
  return name;
}

}  // namespace Ivra::HelixPlugin3D::UrlHelper
