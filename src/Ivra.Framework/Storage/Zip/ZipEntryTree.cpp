#include "Ivra.Framework/Storage/Zip/ZipEntryTree.h"

#include <QCollator>
#include <deque>
#include <nlohmann/json.hpp>

#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Storage/FindByName.h"
#include "Ivra.Platform/Storage/FilePath.h"

namespace Ivra::Framework {
namespace {

using Node = IvraZipArchiveEntryData;
using Packed = nlohmann::json;

constexpr Logger logger{"IvraZipArchiveFile"};
constexpr int deepest = 100;

bool isSafeName(QStringView name) {
  const auto isForbidden = [](QChar c) { return c == '/' || c == '\\' || c.isNull(); };
  return std::ranges::any_of(name, [](QChar c) { return c != '.'; }) && std::ranges::none_of(name, isForbidden);
}

class TreeBuilder {
 public:
  /// False where the entry's name is refused.
  bool Add(const ZipArchiveEntry& entry) {
    const QStringView path = entry.FullName;
    const qsizetype nameStart = std::max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1;
    const QStringView name = path.sliced(nameStart);
    if (!entry.IsFolder() && !isSafeName(name)) return false;
    if (path.first(nameStart) != _lastPath) {  // Neighbours mostly share their folder.
      _lastPath = path.first(nameStart).toString();
      _last = folderAt(_lastPath);
    }
    if (_last && !entry.IsFolder())
      _last->Data.Children.push_back(
          {name.toString(), false, entry.IsStored(), entry.DosTime, entry.Length, entry.OffsetOfCompressedData, {}});
    return _last != nullptr;
  }

  std::vector<Node> TakeTopLevel() { return finish(_folders.front()).Children; }

 private:
  struct Folder {
    Node Data;
    QHash<QString, Folder*> Folders;  // By folded name.
  };

  Folder* folderAt(const QString& path) {
    QStringList names = SplitPath(path);
    names.removeAll(".");
    if (names.size() > deepest || !std::ranges::all_of(names, isSafeName)) return nullptr;
    Folder* folder = &_folders.front();
    for (const QString& name : names) {
      Folder*& child = folder->Folders[FoldedName(name)];
      if (!child) child = &_folders.emplace_back(Folder{.Data = {.Name = name, .IsFolder = true}});
      folder = child;
    }
    return folder;
  }

  static Node finish(Folder& folder) {
    std::vector<Node>& children = folder.Data.Children;
    for (Folder* child : std::as_const(folder.Folders)) children.push_back(finish(*child));
    if (!std::ranges::is_sorted(children, SortsBefore, &Node::Name))
      std::ranges::sort(children, SortsBefore, &Node::Name);
    return std::move(folder.Data);
  }

  std::deque<Folder> _folders{1};  // The first is the archive itself.
  QString _lastPath;
  Folder* _last = &_folders.front();
};

Packed pack(const Node& node) {
  const std::string name = node.Name.toStdString();
  if (!node.IsFolder)
    return Packed::array({1, Packed::array({name, node.Size, node.DataOffset, node.DosTime, node.IsStored})});
  Packed children = Packed::array();
  for (const Node& child : node.Children) children.push_back(pack(child));
  return Packed::array({0, Packed::array({name, std::move(children)})});
}

qint64 wholeNumber(const Packed& value) {
  if (!value.is_number_integer() || value.get<qint64>() < 0) throw std::invalid_argument("No count.");
  return value.get<qint64>();
}

Node unpack(const Packed& packed) {
  const qint64 kind = wholeNumber(packed.at(0));
  const Packed& fields = packed.at(1);
  Node node{.Name = QString::fromStdString(fields.at(0).get<std::string>()), .IsFolder = kind == 0};
  if (kind > 1 || !isSafeName(node.Name)) throw std::invalid_argument("No entry.");
  if (node.IsFolder) {
    for (const Packed& child : fields.at(1).get_ref<const Packed::array_t&>()) node.Children.push_back(unpack(child));
  } else {
    node.Size = wholeNumber(fields.at(1));
    node.DataOffset = wholeNumber(fields.at(2));
    node.DosTime = static_cast<quint32>(wholeNumber(fields.at(3)));
    node.IsStored = fields.at(4).get<bool>();
  }
  return node;
}

/// Stops before nesting can use up the stack.
class ShallowParser : public nlohmann::detail::json_sax_dom_parser<Packed> {
 public:
  using json_sax_dom_parser::json_sax_dom_parser;

  bool start_object(size_t) { return false; }
  bool start_array(size_t size) { return ++_depth <= 3 * (deepest + 1) && json_sax_dom_parser::start_array(size); }
  bool end_array() {
    --_depth;
    return json_sax_dom_parser::end_array();
  }

 private:
  int _depth = 0;
};

}  // namespace

std::optional<Node> BuildEntryTree(std::span<const ZipArchiveEntry> entries) {
  TreeBuilder builder;
  QStringList skipped;
  for (const ZipArchiveEntry& entry : entries)
    if (!builder.Add(entry)) skipped.append(entry.FullName);
  if (!skipped.isEmpty())
    logger.Warn(
        QString("Skipped %1 entries with unsafe names, such as \"%2\".").arg(skipped.size()).arg(skipped[0].left(200)));

  std::vector<Node> topLevel = builder.TakeTopLevel();
  if (topLevel.empty()) return std::nullopt;
  // As in a dictionary, where the "__…" folders that some archivers add come before all names and numbers.
  return std::move(*std::ranges::max_element(topLevel, QCollator(QLocale::English), &Node::Name));
}

QByteArray PackEntryTree(const Node& root) {
  std::string bytes;
  Packed::to_msgpack(pack(root), bytes);
  return QByteArray::fromStdString(bytes);
}

std::optional<Node> UnpackEntryTree(QByteArrayView bytes) {
  try {
    Packed packed;
    ShallowParser parser(packed);
    if (Packed::sax_parse(bytes.begin(), bytes.end(), &parser, Packed::input_format_t::msgpack)) return unpack(packed);
  } catch (const std::exception&) {
  }
  return std::nullopt;
}

}  // namespace Ivra::Framework
