#pragma once
#include <QObject>
#include <memory>

class QMimeData;

namespace Ivra::Platform {

/// The desktop's clipboard. A program without windows finds it empty.
class Clipboard : public QObject {
  Q_OBJECT

 public:
  Clipboard();

  /// May be null, and is valid until the event loop turns. Reading it waits for the program that owns it.
  virtual const QMimeData* Content() const;
  virtual void SetContent(std::unique_ptr<QMimeData> content);
  /// Whether the content is this program's.
  bool IsOwn() const;
  /// With it goes what was merely marked, which a mouse's middle button pastes.
  void Clear();
  virtual bool IsProgramInForeground() const;

  /// The content has changed, or the program has come to the front or left it.
  Q_SIGNAL void changed();
};

}  // namespace Ivra::Platform
