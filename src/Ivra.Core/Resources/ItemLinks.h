#pragma once
#include <QString>
#include <optional>
#include <vector>

/// A link file holds lines of "key = value": "url" or "uri", "name", and any settings for its item.
namespace Ivra::Core::ItemLinks {

inline constexpr QStringView UrlExtension = u".kvurl";
inline constexpr QStringView LinkExtension = u".kvlnk";

/// For a file's name or its extension.
bool IsLink(QStringView name);

struct Link {
  QString Target;
  std::optional<QString> Name;

  /// Such a link stands for the file or folder that it leads to; any other names an address.
  bool IsRelative() const { return !Target.isEmpty() && !Target.contains(u':'); }
};

/// Of two lines that say the same thing, the later counts.
Link Read(const std::vector<std::pair<QString, QString>>& pairs);

}  // namespace Ivra::Core::ItemLinks
