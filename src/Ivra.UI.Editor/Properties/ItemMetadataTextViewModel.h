#pragma once
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.UI.Editor.Model/UniverseEditor.h"

namespace Ivra::UI::Editor {

/// The settings of the selected item, as lines of "key = value".
class ItemMetadataTextViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The editor's page makes it.")
  IVRA_READONLY_PROPERTY(QString, MetadataText, metadataText)
  /// Whether a single item is selected that can be changed.
  IVRA_READONLY_PROPERTY(bool, IsEditable, isEditable, false)

 public:
  explicit ItemMetadataTextViewModel(std::shared_ptr<UniverseEditor> universe);

  /// If the text is refused, the user is told why, and can go on with it: its item is selected again.
  Q_INVOKABLE void Write(const QString& text);

 Q_SIGNALS:
  void refused(const QString& text);

 private:
  void onSelected();
  void read();
  Task<> saveAsync(QString text);
  Task<> giveBackAsync(Task<> message, ItemsSelection::Element model, QString text);

  std::shared_ptr<UniverseEditor> _universe;
  ItemsSelection::Element _model;
  Subscription _selection;
  Subscription _changes;
};

}  // namespace Ivra::UI::Editor
