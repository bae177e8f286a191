#pragma once
#include <QImage>
#include <QObject>
#include <memory>
#include <variant>

namespace Ivra::Framework {

class IIvraFile;

/// Where a picture comes from: what a view-model hands to `ImageEx`, `Picture` or `Tile`. Cheap to copy.
struct PictureSource {
  Q_GADGET
  Q_PROPERTY(bool isEmpty READ IsEmpty CONSTANT)

 public:
  PictureSource() = default;
  /// Null, or no bytes, pixels or text, gives the empty source.
  explicit PictureSource(std::shared_ptr<IIvraFile> file);
  /// The content of a picture file.
  explicit PictureSource(QByteArray bytes);
  /// Pixels that are shown as they are, such as a video's frame.
  explicit PictureSource(QImage pixels);
  /// A picture that comes with the program: "ms-appx:///Ivra.UI/Assets/img/pin.png" or "qrc:/Ivra/UI/pin.svg".
  explicit PictureSource(QString address);

  bool IsEmpty() const { return std::holds_alternative<std::monostate>(Content); }
  /// Files and pixels are equal only to themselves.
  bool operator==(const PictureSource& other) const;

  std::variant<std::monostate, std::shared_ptr<IIvraFile>, QByteArray, QImage, QString> Content;
};

}  // namespace Ivra::Framework

namespace Ivra {
using Framework::PictureSource;
}
