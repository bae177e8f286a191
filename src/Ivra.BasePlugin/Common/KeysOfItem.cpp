#include "Ivra.BasePlugin/Common/KeysOfItem.h"

#include "Ivra.Framework/Storage/FindByName.h"

namespace Ivra::BasePlugin {
namespace {

QString NameOf(const std::shared_ptr<const Item>& item) { return item->Id().section(u'/', -1); }

/// Whether that name is the item's today, whatever number either has.
bool IsNameOf(const Item& item, const QString& name) {
  if (Framework::LikenessOf(name, NameOf(item.shared_from_this())) == Framework::Likeness::None) return false;  // Most.
  const auto& siblings = item.Parent()->Content();
  const auto found = Framework::FindWritten(siblings, name, NameOf);
  return found != siblings.end() && found->get() == &item;
}

bool LeadsTo(const Item& item, const QString& path, QChar separator) {
  const auto folder = item.Parent();
  if (!folder) return false;
  if (!folder->Parent()) return IsNameOf(item, path);
  // A name may hold the separator too.
  for (qsizetype at = path.lastIndexOf(separator); at > 0; at = path.lastIndexOf(separator, at - 1))
    if (IsNameOf(item, path.sliced(at + 1)) && LeadsTo(*folder, path.first(at), separator)) return true;
  return false;
}

void Collect(const JsonObject& stored, const QString& above, const auto& isWanted, QStringList& keys) {
  for (const auto& [name, value] : stored) {
    const QString key = above + name;
    if (isWanted(key)) keys.append(key);
    if (const JsonObject* inner = value.AsObject()) Collect(*inner, key + u'.', isWanted, keys);
  }
}

}  // namespace

QStringList KeysOf(const Item& item, const JsonObject& stored, QChar separator) {
  const QString today = QString(item.Id()).replace(u'/', separator);
  QStringList keys;
  Collect(stored, {}, [&](const QString& key) { return key == today || LeadsTo(item, key, separator); }, keys);
  return keys;
}

}  // namespace Ivra::BasePlugin
