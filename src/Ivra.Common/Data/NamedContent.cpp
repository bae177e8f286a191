#include "Ivra.Common/Data/NamedContent.h"

#include "Ivra.Core/Items/Item.h"
#include "Ivra.Core/Resources/Resource.h"
#include "Ivra.Framework/Storage/FindByName.h"

namespace Ivra::Common {
namespace {

using Items = Core::Item::List;
using NameOf = QString (*)(const std::shared_ptr<Core::Item>& item);

QString FileNameOf(const std::shared_ptr<Core::Item>& item) {
  return item->Resource() ? item->Resource()->StoreItem->Name() : QString();
}
QString StoreNameOf(const std::shared_ptr<Core::Item>& item) {
  return item->Resource() ? item->Resource()->StoreName : QString();
}

constexpr auto exactly = [](const Items& items, const QString& name, NameOf nameOf) {
  return Framework::FindByName(items, name, nameOf);
};
constexpr auto numbered = [](const Items& items, const QString& name, NameOf nameOf) {
  return Framework::FindWritten(items, name, nameOf);
};

/// By the whole name in any of the folders, before its shorter forms.
std::shared_ptr<Core::Item> FindIn(const std::vector<Items>& folders, const QString& name, const auto& find) {
  const std::pair<NameOf, QString> ways[] = {{FileNameOf, name}, {StoreNameOf, name}, {StoreNameOf, StemOf(name)}};
  for (const auto& [nameOf, wanted] : ways)
    for (const Items& items : folders)
      if (const auto found = find(items, wanted, nameOf); !wanted.isEmpty() && found != items.end()) return *found;
  return nullptr;
}

std::shared_ptr<Framework::IIvraFile> FileOf(const std::shared_ptr<Core::Item>& item) {
  return item ? item->Resource()->File() : nullptr;
}

}  // namespace

std::shared_ptr<Framework::IIvraFile> FindNamedFile(const Core::Item& item, const QString& wanted) {
  const QString name = wanted.trimmed();
  Items all;
  std::vector<Items> folders(1);  // The first is the item's own. Each has its own numbers.
  for (const auto& child : item.Content().Snapshot()) {
    const bool isFolder = child->Resource() && child->Resource()->Folder();
    const Items inner = isFolder ? child->Content().Snapshot() : Items{child};
    std::ranges::copy(inner, std::back_inserter(all));
    std::ranges::copy(inner, std::back_inserter(isFolder ? folders.emplace_back() : folders.front()));
  }
  if (auto file = FileOf(FindIn({all}, name, exactly))) return file;
  for (const QString& sideName : {name, StemOf(name)})
    if (const auto sideFile = item.Metadata().GetFileResource(sideName); sideFile && sideFile->File())
      return sideFile->File();
  return FileOf(FindIn(folders, name, numbered));
}

std::shared_ptr<Core::Item> FindNamedItem(const Core::Item& item, const QString& wanted,
                                          Qt::CaseSensitivity sensitivity) {
  const QString name = wanted.trimmed();
  Items items = item.Content().Snapshot();
  if (sensitivity == Qt::CaseSensitive) {
    const auto composed = [](const QString& text) { return text.normalized(QString::NormalizationForm_C); };
    const QString letters = composed(Tools::WithoutNumber(StemOf(name)).toString());
    std::erase_if(items, [&](const auto& each) { return !composed(StoreNameOf(each)).contains(letters); });
  }
  const auto found = FindIn({items}, name, exactly);
  return found ? found : FindIn({items}, name, numbered);
}

}  // namespace Ivra::Common
