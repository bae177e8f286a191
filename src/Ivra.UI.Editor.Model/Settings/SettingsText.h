#pragma once
#include <optional>
#include <vector>

#include "Ivra.Core/Metadata/MetadataContainer.h"

/// Changes single settings in a file, and keeps the rest of it: its comments, its order, and the values that it assigns
/// to others by patterns such as "/films/*:video.loop".
namespace Ivra::UI::Editor {

/// Without a value the key goes.
struct SettingChange {
  QString Key;
  std::optional<QString> Value;
};
using SettingChanges = std::vector<SettingChange>;

/// Whether a link file says by that key where it leads.
bool HoldsAddress(const QString& key);

/// Throws for a key or value that one line "key = value" cannot hold.
void CheckSettings(const SettingChanges& changes);

/// Of a file of such lines, in any encoding; what it gives is in UTF-8. A link keeps its address.
QByteArray WithSettings(const QByteArray& text, const SettingChanges& changes, bool isLink = false);
/// Whether no line says anything.
bool IsBlank(const QByteArray& text);

/// Of a file of JSON: without the keys that are among the changes and have no value.
JsonObject WithoutRemoved(const JsonObject& content, const SettingChanges& changes);

/// The settings of one item, for being read and changed by people.
QString SettingsAsText(const MetadataContainer& settings);
/// What brings such a text to what was typed over it: to other lines, or to a JSON object in place of them all. Throws
/// for what is neither, in the user's words.
SettingChanges DifferenceOf(const QString& before, const QString& after);

}  // namespace Ivra::UI::Editor
