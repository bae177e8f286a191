#pragma once
#include <algorithm>
#include <limits>

#include "Ivra.Framework/Core/Json/JsonConvert.h"
#include "Ivra.Sdk/Editor/DoubleOrPercent.h"
#include "Ivra.Sdk/Editor/ICoreUniverseEditor.h"

// One setting of an item in the universe editor, with its type. A `MetadataEditorViewModel` takes each of them:
//
//     const auto loop = CreateMetadataEditor<bool>(item, "video.loop", false);
//     const auto setting = MakeShared<MetadataEditorViewModel<std::optional<bool>>>(loop, "Editor.Video.Loop");
namespace Ivra::Sdk {

enum class ItemMetadataEditorType { Integer, Double, DoubleOrPercent, Boolean, String, Enum };

/// `T` is what the setting holds. It keeps no value: each read asks the item, each write is an action of its own.
template <class T>
class ItemMetadataEditorBase {
 public:
  ItemMetadataEditorBase(std::shared_ptr<ICoreItemContainerEditor> editor, QString key, ItemMetadataEditorType type)
      : Editor(std::move(editor)), Key(std::move(key)), Type(type) {}
  virtual ~ItemMetadataEditorBase() = default;

  const std::shared_ptr<ICoreItemContainerEditor> Editor;
  const QString Key;
  const ItemMetadataEditorType Type;

  /// What counts while the item has no value, or none that is a `T`. It is only stored where the item would inherit
  /// another.
  std::optional<T> DefaultValue;
  /// Asked where there is no `DefaultValue`.
  std::function<std::optional<T>()> DefaultValueProvider;

  std::optional<T> Value() const { return valueOf(Editor->MetadataText(Key)); }
  bool IsDefaultValue() const { return Value() == effectiveDefault(); }

  /// Nothing, and the value that counts without an own one, remove the key: an inherited value shows again.
  Task<> SetAsync(std::optional<T> value) {
    if (value) value = OnSet(*value);
    if (value && value == Value()) return CompletedTask();
    const bool isStored = value && value != valueOf(Editor->InheritedMetadataText(Key));
    return run(Editor->CreateSetMetadataAction(Key, isStored ? std::optional(print(*value)) : std::nullopt));
  }

 protected:
  /// Adjusts a value before it is written.
  virtual T OnSet(T value) const { return value; }

 private:
  static Task<> run(std::shared_ptr<IDoAction> action) { co_await action->DoAsync(); }

  std::optional<T> effectiveDefault() const {
    return DefaultValue || !DefaultValueProvider ? DefaultValue : DefaultValueProvider();
  }

  std::optional<T> valueOf(const std::optional<QString>& text) const {
    const std::optional<T> value = text ? parse(*text) : std::nullopt;
    return value ? value : effectiveDefault();
  }

  static std::optional<T> parse(const QString& text) {
    if constexpr (std::is_same_v<T, DoubleOrPercent>)
      return DoubleOrPercent::Parse(text);
    else
      return Framework::TryFromJson<T>(Json(text));
  }
  static QString print(const T& value) {
    if constexpr (std::is_same_v<T, DoubleOrPercent>)
      return value.ToString();
    else if constexpr (std::is_enum_v<T>)
      return NameOf(value);
    else
      return Framework::ToJson(value).ToText();
  }
};

class BoolMetadataEditor final : public ItemMetadataEditorBase<bool> {
 public:
  BoolMetadataEditor(std::shared_ptr<ICoreItemContainerEditor> editor, QString key)
      : ItemMetadataEditorBase(std::move(editor), std::move(key), ItemMetadataEditorType::Boolean) {}
};

class StringMetadataEditor final : public ItemMetadataEditorBase<QString> {
 public:
  StringMetadataEditor(std::shared_ptr<ICoreItemContainerEditor> editor, QString key)
      : ItemMetadataEditorBase(std::move(editor), std::move(key), ItemMetadataEditorType::String) {}
};

/// Keeps what is written within its bounds, where it has any.
template <class N>
class NumberMetadataEditor final : public ItemMetadataEditorBase<N> {
 public:
  NumberMetadataEditor(std::shared_ptr<ICoreItemContainerEditor> editor, QString key)
      : ItemMetadataEditorBase<N>(
            std::move(editor), std::move(key),
            std::is_integral_v<N> ? ItemMetadataEditorType::Integer : ItemMetadataEditorType::Double) {}

  std::optional<N> MinValue;
  std::optional<N> MaxValue;

 private:
  N OnSet(N value) const override {
    if (MinValue) value = std::max(value, *MinValue);
    if (MaxValue) value = std::min(value, *MaxValue);
    return value;
  }
};
using IntegerMetadataEditor = NumberMetadataEditor<int>;
using DoubleMetadataEditor = NumberMetadataEditor<double>;

/// Has bounds for each unit. Those of percentages are fractions: 0.05 is 5 %.
class DoubleOrPercentMetadataEditor final : public ItemMetadataEditorBase<DoubleOrPercent> {
 public:
  DoubleOrPercentMetadataEditor(std::shared_ptr<ICoreItemContainerEditor> editor, QString key)
      : ItemMetadataEditorBase(std::move(editor), std::move(key), ItemMetadataEditorType::DoubleOrPercent) {}

  std::optional<double> MinAbsolute;
  std::optional<double> MaxAbsolute;
  std::optional<double> MinPercent;
  std::optional<double> MaxPercent;

 private:
  DoubleOrPercent OnSet(DoubleOrPercent value) const override {
    const auto& lowest = value.IsPercent ? MinPercent : MinAbsolute;
    const auto& highest = value.IsPercent ? MaxPercent : MaxAbsolute;
    if (lowest) value.Value = std::max(value.Value, *lowest);
    if (highest) value.Value = std::min(value.Value, *highest);
    return value;
  }
};

/// One of an enumeration's named values; the first of them while there is neither a value nor a default.
template <class E>
class EnumMetadataEditor final : public ItemMetadataEditorBase<E> {
 public:
  EnumMetadataEditor(std::shared_ptr<ICoreItemContainerEditor> editor, QString key)
      : ItemMetadataEditorBase<E>(std::move(editor), std::move(key), ItemMetadataEditorType::Enum) {
    Framework::ForEachEnumName<E>([this](E value, QLatin1String) { _possibleValues.push_back(value); });
    std::ranges::sort(_possibleValues);
    _possibleValues.erase(std::unique(_possibleValues.begin(), _possibleValues.end()), _possibleValues.end());
  }

  E Value() const { return ItemMetadataEditorBase<E>::Value().value_or(_possibleValues.front()); }
  const std::vector<E>& PossibleValues() const { return _possibleValues; }

 private:
  std::vector<E> _possibleValues;
};

template <class T>
struct MetadataEditorOf {
  using Type = EnumMetadataEditor<T>;
};
template <>
struct MetadataEditorOf<bool> {
  using Type = BoolMetadataEditor;
};
template <>
struct MetadataEditorOf<QString> {
  using Type = StringMetadataEditor;
};
template <>
struct MetadataEditorOf<int> {
  using Type = IntegerMetadataEditor;
};
template <>
struct MetadataEditorOf<double> {
  using Type = DoubleMetadataEditor;
};
template <>
struct MetadataEditorOf<DoubleOrPercent> {
  using Type = DoubleOrPercentMetadataEditor;
};

/// The item's setting of that key. `T` is bool, QString, int, double, DoubleOrPercent or an enumeration.
template <class T>
auto CreateMetadataEditor(std::shared_ptr<ICoreItemContainerEditor> item, QString key,
                          std::optional<T> defaultValue = {}) {
  const auto setting = std::make_shared<typename MetadataEditorOf<T>::Type>(std::move(item), std::move(key));
  setting->DefaultValue = std::move(defaultValue);
  return setting;
}

}  // namespace Ivra::Sdk

namespace Ivra {
using Sdk::BoolMetadataEditor, Sdk::CreateMetadataEditor, Sdk::DoubleMetadataEditor, Sdk::DoubleOrPercentMetadataEditor,
    Sdk::EnumMetadataEditor, Sdk::IntegerMetadataEditor, Sdk::ItemMetadataEditorType, Sdk::StringMetadataEditor;
}
