#pragma once
#include <map>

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

  /// If the text is refused, the user is told why, and can go on with it: its item is selected again, and shows the
  /// text until it was changed and accepted.
  Q_INVOKABLE void Write(const QString& text);
  /// For whoever leaves the editor: a share that was away may be back. Nobody is told again what is still refused.
  void TryRefusedAgain();

 private:
  struct Refused {
    QString Text;
    QString Before;  // What it was typed over: what others have set since stays.
  };

  void onSelected();
  void read();
  Task<> saveAsync(QString text, QString before);
  Task<> giveBackAsync(Task<> message, ItemsSelection::Element model);

  std::shared_ptr<UniverseEditor> _universe;
  ItemsSelection::Element _model;
  std::map<ItemsSelection::Element, Refused> _refused;
  Subscription _selection;
  Subscription _changes;
};

}  // namespace Ivra::UI::Editor
