#pragma once
#include "Ivra.DynamicsCrmPlugin/Config/CrmConfigs.h"
#include "Ivra.DynamicsCrmSdk/Records/Entity.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"

namespace Ivra::DynamicsCrmPlugin {

/// A record that was found.
class CrmResultViewModel : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The search makes it.")
  Q_PROPERTY(QString title MEMBER Title CONSTANT)
  Q_PROPERTY(QString field1 MEMBER Field1 CONSTANT)
  Q_PROPERTY(QString field2 MEMBER Field2 CONSTANT)
  Q_PROPERTY(QString details READ Details CONSTANT)
  Q_PROPERTY(QString initials READ Initials CONSTANT)

 public:
  CrmResultViewModel(DynamicsCrmSdk::Entity record, const ResultsDisplay& display);

  /// Both fields in one line.
  QString Details() const;
  /// The first letters of the first two words, as capitals: "AB" for "ada byron". Empty for an empty title.
  QString Initials() const;

  const DynamicsCrmSdk::Entity Model;
  const QString Title;
  // Empty where the record has no such text.
  const QString Field1;
  const QString Field2;
};

}  // namespace Ivra::DynamicsCrmPlugin
