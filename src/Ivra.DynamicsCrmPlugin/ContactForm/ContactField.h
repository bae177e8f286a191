#pragma once
#include <QtQml/qqmlregistration.h>

#include "Ivra.Common/Data/ProjectValue.h"
#include "Ivra.Framework/Core/ObservableObject.h"

namespace Ivra::DynamicsCrmPlugin {

/// A text of the form, which is a value of the project. It is stored with every key, so that other forms and an export
/// see it at once.
class ContactField : public Ivra::Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")
  IVRA_READONLY_PROPERTY(QString, Text, text)
  /// What was typed last can't be stored: the value before it counts.
  IVRA_READONLY_PROPERTY(bool, IsRefused, isRefused, false)

 public:
  ContactField(const std::shared_ptr<Sdk::IProject>& project, const QString& key, bool canWrite, QObject* parent);

  /// Takes what the field holds after an edit.
  Q_INVOKABLE virtual void Type(const QString& text);
  /// Shows what is stored, after somebody has typed what could not be.
  Q_INVOKABLE void Leave() {
    SetIsRefused(false);
    SetText(storedText());
  }

 protected:
  virtual QString storedText() const { return _value.Get<QString>().value_or(QString()); }

  ProjectValue _value;
  const bool _canWrite;

 private:
  Subscription _listening;
};

/// A number from 0 to the form's limit.
class BudgetField final : public ContactField {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The form makes it.")

 public:
  BudgetField(const std::shared_ptr<Sdk::IProject>& project, double most, bool canWrite, QObject* parent);

  void Type(const QString& text) override;

 private:
  QString storedText() const override;

  const double _most;
};

}  // namespace Ivra::DynamicsCrmPlugin
