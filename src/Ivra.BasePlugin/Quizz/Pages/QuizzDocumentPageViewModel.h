#pragma once
#include "Ivra.BasePlugin/Quizz/Pages/QuizzPageViewModelBase.h"

namespace Ivra::BasePlugin {

/// Offers an item of the quiz's folder as a tile.
class QuizzDocumentPageViewModel : public Ivra::BasePlugin::QuizzPageViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The quiz makes it.")
  /// Null where the page names no item.
  Q_PROPERTY(Ivra::BasePlugin::DocumentTileViewModel* document READ Document CONSTANT)

 public:
  using QuizzPageViewModelBase::QuizzPageViewModelBase;
  DocumentTileViewModel* Document();

 private:
  std::shared_ptr<DocumentTileViewModel> _document;
};

}  // namespace Ivra::BasePlugin
