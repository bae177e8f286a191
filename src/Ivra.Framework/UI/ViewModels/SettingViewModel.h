#pragma once
#include "Ivra.Framework/UI/ViewModels/EditorCoreViewModelBase.h"

namespace Ivra::Framework::UI {

/// One setting in a property panel, as its view sees it, whatever its type: see MetadataEditorViewModel.h.
/// It keeps no value: each read goes to the model. Its texts are "NAMESPACE.Header", ".Label" and ".Tip", or empty.
class SettingViewModel : public Ivra::Framework::UI::EditorCoreViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Property panels make their settings.")
  Q_PROPERTY(QString header READ Header CONSTANT)
  Q_PROPERTY(QString label READ Label CONSTANT)
  Q_PROPERTY(QString tip READ Tip CONSTANT)
  Q_PROPERTY(bool hasHeader READ HasHeader CONSTANT)
  Q_PROPERTY(bool hasLabel READ HasLabel CONSTANT)
  Q_PROPERTY(bool hasTip READ HasTip CONSTANT)
  Q_PROPERTY(QVariant value READ variant WRITE setVariant NOTIFY valueChanged)
  Q_PROPERTY(QString valueAsString READ ValueAsString WRITE SetValueAsString NOTIFY valueAsStringChanged)
  /// The names among which a `DropDown` lets the user choose. Empty for a setting without choices, whose index is -1.
  Q_PROPERTY(QStringList choices READ Choices CONSTANT)
  Q_PROPERTY(int selectedIndex READ SelectedIndex WRITE SetSelectedIndex NOTIFY valueChanged)

 public:
  const QString& ResNamespace() const { return _resNamespace; }
  QString Header() const { return textOf(".Header"); }
  QString Label() const { return textOf(".Label"); }
  QString Tip() const { return textOf(".Tip"); }
  bool HasHeader() const { return !Header().isEmpty(); }
  bool HasLabel() const { return !Label().isEmpty(); }
  bool HasTip() const { return !Tip().isEmpty(); }

  virtual QString ValueAsString() const = 0;
  virtual void SetValueAsString(const QString& text) = 0;

  virtual QStringList Choices() const { return {}; }
  virtual int SelectedIndex() const { return -1; }
  virtual void SetSelectedIndex(int) {}

  /// For when the model has changed by itself: views read its value again.
  void Refresh() { RaisePropertiesChanged(&SettingViewModel::valueChanged, &SettingViewModel::valueAsStringChanged); }

 Q_SIGNALS:
  void valueChanged();
  void valueAsStringChanged();

 protected:
  explicit SettingViewModel(QString resNamespace) : _resNamespace(std::move(resNamespace)) {}

  /// Starts a write to the model, without waiting for it. Once it has ended, views read the model's value again, and a
  /// failure is told to the user.
  void StartWrite(std::function<Task<>()> write);

 private:
  Task<> writeAsync(std::function<Task<>()> write);
  virtual QVariant variant() const = 0;
  virtual void setVariant(const QVariant& value) = 0;
  QString textOf(const char* suffix) const;

  QString _resNamespace;
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::SettingViewModel;
}
