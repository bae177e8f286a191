#pragma once
#include "Ivra.Framework/Core/NamedValue.h"
#include "Ivra.Framework/UI/ViewModels/SettingViewModel.h"
#include "Ivra.Framework/UI/ViewModels/ValueText.h"

// The typed settings of the editor's property panels. They are made by `MakeShared`, and handed to views as
// `SettingViewModel*`.
namespace Ivra::Framework::UI {

template <class T>
class MetadataEditorViewModelBase : public SettingViewModel {
 public:
  T Value() const { return GetValueCore(); }
  void SetValue(T value) {
    StartWrite([this, value] { return SetValueCoreAsync(value); });
  }

  QString ValueAsString() const override { return ValueText<T>::Of(GetValueCore()); }
  void SetValueAsString(const QString& text) override {
    StartWrite([this, text] { return SetValueCoreAsync(ValueText<T>::Parse(text)); });
  }

 protected:
  using SettingViewModel::SettingViewModel;

  virtual T GetValueCore() const = 0;
  virtual Task<> SetValueCoreAsync(T value) = 0;

 private:
  static constexpr bool isOptional = requires(T value) { value.has_value(); };

  QVariant variant() const override {
    const T value = GetValueCore();
    if constexpr (isOptional)
      return value ? QVariant::fromValue(*value) : QVariant();
    else
      return QVariant::fromValue(value);
  }

  void setVariant(const QVariant& value) override {
    if constexpr (isOptional)
      SetValue(value.isNull() ? T() : T(value.value<typename T::value_type>()));
    else
      SetValue(value.value<T>());
  }
};

/// A setting that one of the editor model's metadata editors holds: anything with `Value()` and `SetAsync(T)`.
template <class T>
class MetadataEditorViewModel : public MetadataEditorViewModelBase<T> {
 public:
  template <class Model>
  MetadataEditorViewModel(std::shared_ptr<Model> model, QString resNamespace)
      : MetadataEditorViewModelBase<T>(std::move(resNamespace)),
        _get([model] { return model->Value(); }),
        _set([model](T value) { return model->SetAsync(std::move(value)); }) {}

 protected:
  T GetValueCore() const override { return _get(); }
  Task<> SetValueCoreAsync(T value) override { return _set(std::move(value)); }

 private:
  std::function<T()> _get;
  std::function<Task<>(T)> _set;
};

/// A setting whose value is one of the model's `PossibleValues()`. Each is named by the text "NAMESPACE.Values.MEMBER".
template <class E>
class EnumMetadataEditorViewModel : public MetadataEditorViewModel<E> {
 public:
  template <class Model>
  EnumMetadataEditorViewModel(std::shared_ptr<Model> model, const QString& resNamespace)
      : MetadataEditorViewModel<E>(model, resNamespace) {
    for (const E value : model->PossibleValues())
      _possibleValues.push_back({value, Res::Get(resNamespace + ".Values." + NameOf(value))});
  }

  const std::vector<NamedValue<E>>& PossibleValues() const { return _possibleValues; }

  QStringList Choices() const override {
    QStringList names;
    for (const NamedValue<E>& choice : _possibleValues) names << choice.Name;
    return names;
  }

  /// The current value's place among the possible ones; -1 where the model holds a value that it does not offer.
  int SelectedIndex() const override {
    const auto found = std::ranges::find(_possibleValues, this->Value(), &NamedValue<E>::Value);
    return found == _possibleValues.end() ? -1 : static_cast<int>(found - _possibleValues.begin());
  }

  void SetSelectedIndex(int index) override {
    if (index >= 0 && index < std::ssize(_possibleValues)) this->SetValue(_possibleValues[index].Value);
  }

 private:
  std::vector<NamedValue<E>> _possibleValues;
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::EnumMetadataEditorViewModel, Framework::UI::MetadataEditorViewModel,
    Framework::UI::MetadataEditorViewModelBase;
}
