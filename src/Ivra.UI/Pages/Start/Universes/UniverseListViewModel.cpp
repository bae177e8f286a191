#include "Ivra.UI/Pages/Start/Universes/UniverseListViewModel.h"

#include "Ivra.Core/Metadata/MetadataContainer.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Collections/Sequences.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/Core/Text/Culture.h"
#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Sdk/Settings/Settings.h"

namespace Ivra::UI {
namespace {

bool liesIn(const QStringList& category, const QStringList& path, Qt::CaseSensitivity letterCase = Qt::CaseSensitive) {
  return category.size() >= path.size() &&
         std::equal(path.begin(), path.end(), category.begin(),
                    [=](const QString& a, const QString& b) { return a.compare(b, letterCase) == 0; });
}

}  // namespace

bool CanChangeUniverses(const IUniverseSource& source) {
  return !source.ReadOnly() && source.Origin() != UniverseOrigin::CloudProvider &&
         !Resolve<ISettings>()->Get(Settings::Kiosk);
}

Task<> UniverseListViewModel::ShowAsync(UniverseInfos universes, std::shared_ptr<Framework::IIvraFolder> folder,
                                        std::shared_ptr<const MetadataContainer> metadata, std::stop_token run) {
  const auto self = SharedFrom(this);
  if (!metadata) metadata = std::make_shared<MetadataContainer>();
  const auto length = [&](const QString& key, int usual) {
    return std::clamp(metadata->GetValue<int>("start.universe." + key, usual), 48, 2000);
  };
  const auto isOn = [&](const QString& key) { return metadata->GetValue<bool>("start.universe.tile." + key, false); };
  _universeLook = {{length("tileWidth", 140), length("tileHeigth", 140)}, !isOn("hideTitle")};  // Spelled so in files.
  _groupLook = {{length("groupTileWidth", 288), length("groupTileHeight", 140)}, !isOn("hideGroupTitle")};

  // Categories come in the order of their first universes, whose numbers in front may steer it.
  Framework::SafeSort(universes,
                      [](const auto& a, const auto& b) { return Framework::CompareForUser(a->Name(), b->Name()); });
  QStringList names;
  TimeSlice slice;
  for (const auto& universe : universes) {
    if (universe->IsEmpty()) continue;
    _all.push_back(MakeShared<UniverseInfoViewModel>(self, universe, _universeLook.ShowTitle));
    names << (_categoryOf[_all.back().get()] = universe->Groups());
    co_await slice.GiveWayAsync();
    ThrowIfStopped(run);
  }
  names.removeDuplicates();
  if (folder && !names.isEmpty()) {
    const auto thumbnails = co_await Thumbnails::GetAllThumbailsAsync(folder, names);
    ThrowIfStopped(run);
    _groupThumbnails = thumbnails;
  }
  ShowCategory({});
}

void UniverseListViewModel::Clear() {
  _all.clear();
  _categoryOf.clear();
  _groupThumbnails.clear();
  ShowCategory({});
}

bool UniverseListViewModel::IsBackEnabled() const { return !_path.isEmpty(); }
QString UniverseListViewModel::CategoryTitle() const { return _path.join(" › "); }
bool UniverseListViewModel::IsEmpty() const { return _all.empty(); }

bool UniverseListViewModel::HasSingleKioskUniverse() const {
  const auto isOwn = [](const auto& each) { return each->Model()->Source()->Origin() != UniverseOrigin::Samples; };
  return Resolve<ISettings>()->Get(Settings::Kiosk) && std::ranges::count_if(_all, isOwn) == 1;
}

void UniverseListViewModel::ShowCategory(QStringList path) {
  _path = std::move(path);
  RaiseAllPropertyChanged();
  _tiles.StartOver(buildUniversesAndCategories());
}

RelayCommand* UniverseListViewModel::BackCommand() {
  return GetCheckCommand("StartPage.BackFromCategory", [this] { ShowCategory(_path.mid(0, _path.size() - 1)); });
}

void UniverseListViewModel::OnUniverseRemoved(const IUniverseInfo& universe) {
  const QString uid = universe.UId();
  std::erase_if(_all, [&](const auto& each) { return each->Model()->UId() == uid; });
  while (!_path.isEmpty() && countUniversesIn(_path, Qt::CaseSensitive) == 0) _path.removeLast();
  RaiseAllPropertyChanged();
  _tiles.SetGroups(buildUniversesAndCategories());
  UniverseRemoved.Raise(uid);
}

int UniverseListViewModel::countUniversesIn(const QStringList& path, Qt::CaseSensitivity letterCase) const {
  return static_cast<int>(
      std::ranges::count_if(_all, [&](const auto& each) { return liesIn(_categoryOf[each.get()], path, letterCase); }));
}

std::vector<TileGroup> UniverseListViewModel::buildUniversesAndCategories() {
  std::vector<std::shared_ptr<UniverseInfoViewModel>> universes;
  QStringList names;
  for (const auto& universe : _all) {
    const QStringList category = _categoryOf.value(universe.get());
    if (category == _path)
      universes.push_back(universe);
    else if (liesIn(category, _path))
      names << category[_path.size()];
  }
  names.removeDuplicates();
  Framework::SafeSort(universes,
                      [](const auto& a, const auto& b) { return Framework::CompareForUser(a->Name(), b->Name()); });

  TileGroup categories{Res::Get("StartPage.Categories"), _groupLook.Size, {}};
  for (const QString& name : names) {
    const QStringList path = _path + QStringList{name};
    const int count = countUniversesIn(path, _path.isEmpty() ? Qt::CaseSensitive : Qt::CaseInsensitive);
    categories.Tiles.push_back(MakeShared<UniverseGroupViewModel>(WeakFrom(this), path, count,
                                                                  _groupThumbnails.value(name), _groupLook.ShowTitle));
  }
  return {{Res::Get("StartPage.Universes"), _universeLook.Size, {universes.begin(), universes.end()}}, categories};
}

}  // namespace Ivra::UI
