#pragma once
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"
#include "Ivra.Platform/ScreenCapture/IScreenCapture.h"

namespace Ivra::UI {

/// Asks of which screen or window a picture shall be taken, where the desktop has not asked already.
class ScreenPicker final : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("Whoever asks makes it.")
  IVRA_READONLY_PROPERTY(QStringList, Names, names)

 public:
  /// Ends when the question has left the screen, so that it is not in the picture.
  static Task<std::optional<Platform::GraphicsCaptureItem>> PickSingleItemAsync();

  explicit ScreenPicker(const std::vector<Platform::GraphicsCaptureItem>& items);

  Q_INVOKABLE void Choose(int index);

 private:
  int _chosen = 0;
};

}  // namespace Ivra::UI
