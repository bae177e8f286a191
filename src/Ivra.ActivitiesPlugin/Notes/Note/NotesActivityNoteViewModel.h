#pragma once
#include "Ivra.Common/UI/StickyNoteViewModel.h"

namespace Ivra::ActivitiesPlugin {

class NotesActivityNoteViewModel : public Ivra::Common::StickyNoteViewModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  /// Who wrote it.
  IVRA_READONLY_PROPERTY(QString, User, user)
  /// In which their name stands.
  IVRA_READONLY_PROPERTY(QColor, WatermarkColor, watermarkColor)

 private:
  void OnInitialize() override;
};

}  // namespace Ivra::ActivitiesPlugin
