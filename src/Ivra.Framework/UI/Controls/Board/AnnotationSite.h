#pragma once
#include <QtQml/qqmlregistration.h>
#include <QPointer>
#include <QQuickItem>

#include "Ivra.Framework/Core/Async/Task.h"

namespace Ivra::Ink {
class InkStrokeContainer;
}

namespace Ivra::Framework::UI {

/// Turns an item's ink into text, and back.
class IAnnotationAnalyzer {
 public:
  virtual ~IAnnotationAnalyzer() = default;

  /// Reads the item's ink, and gives the text that the item is to show from now on in place of `currentText`.
  virtual Task<QString> InkToTextAsync(QString currentText) = 0;
  virtual void TextToInk() = 0;
  /// Whether `TextToInk` has something to bring back.
  virtual bool HasSavedInk() const = 0;
  /// Whether something was written since the last `InkToTextAsync`.
  virtual bool HasNewInk() const = 0;
};

/// The place in an item's view that people can write on. The board finds it there and fills it with an ink view, which
/// follows these properties.
class AnnotationSite : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool isInputEnabled MEMBER IsInputEnabled NOTIFY isInputEnabledChanged)
  Q_PROPERTY(bool disableAnimations MEMBER DisableAnimations NOTIFY disableAnimationsChanged)
  Q_PROPERTY(InkState inkState MEMBER State NOTIFY inkStateChanged)
  /// The markup of the shape within which ink shows; empty for the whole site.
  Q_PROPERTY(QString mask MEMBER Mask NOTIFY maskChanged)
  Q_PROPERTY(QQuickItem* content READ Content WRITE SetContent NOTIFY contentChanged)

 public:
  enum class InkState { None, InkAnalyzed };
  Q_ENUM(InkState)

  using QQuickItem::QQuickItem;

  QQuickItem* Content() const { return _content; }
  /// Shows `content` over the whole site. The caller still owns `content`.
  void SetContent(QQuickItem* content);
  /// The site's content as an analyzer of ink; null if it is none.
  IAnnotationAnalyzer* Analyzer() const { return dynamic_cast<IAnnotationAnalyzer*>(Content()); }

  /// The strokes that are shown here.
  const std::shared_ptr<Ink::InkStrokeContainer>& StrokeContainer() const { return _strokes; }
  void SetStrokeContainer(std::shared_ptr<Ink::InkStrokeContainer> strokes);

  bool IsInputEnabled = true;
  bool DisableAnimations = false;
  InkState State = InkState::None;
  QString Mask;

 Q_SIGNALS:
  void isInputEnabledChanged();
  void disableAnimationsChanged();
  void inkStateChanged();
  void maskChanged();
  void contentChanged();
  void strokeContainerChanged();
  /// Somebody has written or erased here, or converted ink to text or back.
  void inkChanged();

 private:
  void geometryChange(const QRectF& geometry, const QRectF& previous) override;

  QPointer<QQuickItem> _content;
  std::shared_ptr<Ink::InkStrokeContainer> _strokes;
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::AnnotationSite, Framework::UI::IAnnotationAnalyzer;
}
