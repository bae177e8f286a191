#include "Ivra.Slides/Hotspots/TextBoxValues.h"

#include "Ivra.Core/Items/ItemExtensions.h"
#include "Ivra.Core/Metadata/ItemDataKeys.h"
#include "Ivra.Core/Metadata/MetadataContainer.h"

namespace Ivra::Slides {
namespace {

const QString keyPrefix = "textbox";

}  // namespace

TextBoxValues::TextBoxValues(const IWorkspaceItemInstance& instance, std::span<const Slide> slides)
    : _instance(instance.Instance()), _isRenderOnly(instance.RenderOnly()) {
  for (const Slide& slide : slides)
    for (const InteractiveTextBox& box : slide.TextBoxes) _allKeys.append(keyPrefix + box.Id);
}

QString TextBoxValues::GetTextBoxValue(const InteractiveTextBox& box) const {
  if (_unstored.contains(box.Id)) return _unstored[box.Id];
  const MetadataContainer& data = _instance->Data();
  if (const auto text = data.TryGetValue<QString>(keyPrefix + box.Id)) return *text;
  if (!box.CommaId.isEmpty())
    if (const auto text = data.TryGetValue<QString>(keyPrefix + box.CommaId)) return *text;

  // An id is the shape's name and a hash of its place.
  const QString named = keyPrefix + box.Id.left(box.Id.lastIndexOf('_') + 1);
  const auto hasTheName = [&](const QString& key) { return key.startsWith(named); };
  if (std::ranges::count_if(_allKeys, hasTheName) != 1) return {};
  const QStringList stored = data.Keys();
  const auto former = std::ranges::find_if(stored, hasTheName);
  return former == stored.end() ? QString() : data.GetValue<QString>(*former);
}

void TextBoxValues::SetTextBoxValue(const InteractiveTextBox& box, const QString& text) {
  if (text == GetTextBoxValue(box)) return;
  if (_isRenderOnly) {
    _unstored[box.Id] = text;
    return;
  }
  _instance->Data().SetValue(keyPrefix + box.Id, text);
  if (!HasValueKey(box)) _instance->Data().ChangeValue(ItemDataKeys::HoldsWork, true);
}

bool TextBoxValues::AreOnBackground() const { return Core::HasBackgroundName(*_instance->Item()); }

}  // namespace Ivra::Slides
