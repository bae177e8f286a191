#pragma once
#include "Ivra.Common/UI/ItemTextViewModel.h"

namespace Ivra::ActivitiesPlugin {

class NotesActivitySheetViewModel : public Ivra::Common::ItemViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The board makes it.")
  IVRA_READONLY_PROPERTY(Ivra::Common::ItemTextViewModel*, Writing, writing)

 private:
  void OnInitialize() override;
};

}  // namespace Ivra::ActivitiesPlugin
