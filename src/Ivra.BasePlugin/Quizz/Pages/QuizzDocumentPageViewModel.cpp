#include "Ivra.BasePlugin/Quizz/Pages/QuizzDocumentPageViewModel.h"

namespace Ivra::BasePlugin {

DocumentTileViewModel* QuizzDocumentPageViewModel::Document() {
  if (!_document) _document = TileOf(std::get<QuizzDocumentPage>(GenericModel()).Document);
  return _document.get();
}

}  // namespace Ivra::BasePlugin
