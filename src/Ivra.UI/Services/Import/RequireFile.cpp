/*
 * Turns a path into a file, or throws with one message for a missing item and another for an item
 * that is no file.
 */
#include "Ivra.UI/Services/Import/RequireFile.h"

#include "Ivra.Framework/Services/Res.h"
#include "Ivra.Framework/Storage/IvraStoreService.h"

namespace Ivra::UI {

Task<std::shared_ptr<IIvraFile>> RequireFileAsync(FilePath path) {
  const auto item = co_await AskForItemAsync(path);
  if (item && item->AsFile()) co_return item->AsFile();
  throw Exception(Res::Format(item ? "Activation.NotAFile" : "Activation.NoSuchFile", path.ToString()));
}

}  // namespace Ivra::UI
