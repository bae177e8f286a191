#pragma once
#include <QImage>
#include <QString>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace Ivra::Platform {

/// A display or a window of which a picture can be taken.
struct GraphicsCaptureItem {
  QString DisplayName;
  /// Answers once, on the calling thread and maybe at once. The picture is null if it could not be taken.
  std::function<void(std::function<void(QImage)>)> TakePicture;
};

class IScreenCapture {
 public:
  using Answer = std::function<void(std::optional<std::vector<GraphicsCaptureItem>>)>;

  virtual ~IScreenCapture() = default;

  /// What the user may choose from. A desktop with a picker of its own shows that, and answers with the one item
  /// chosen there. Nothing where the user declined, and an empty list where the desktop allows no pictures.
  virtual void FindItems(Answer answer) = 0;
};

/// The desktop's own: its portal where it has one, else X11.
std::shared_ptr<IScreenCapture> CreateScreenCapture();

}  // namespace Ivra::Platform
