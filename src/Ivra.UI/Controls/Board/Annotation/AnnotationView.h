#pragma once
#include <variant>

#include "Ivra.Common/Ink/InkCanvas.h"
#include "Ivra.Framework/UI/Controls/Board/AnnotationSite.h"
#include "Ivra.Framework/UI/Controls/Board/IDrawnForSize.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"
#include "Ivra.UI/Controls/Board/Input/IInkSurface.h"

namespace Ivra::Ink {
class IvraInkLineAnalyzer;
}

namespace Ivra::UI {

/// The ink of one board item: shows its current page's strokes, turns pointers into strokes and erasers, and
/// handwriting into text. It creates a page only to store a stroke on it.
class AnnotationView final : public InkCanvas, public IInkSurface, public IAnnotationAnalyzer, public IDrawnForSize {
 public:
  /// Fills the first annotation site in an item's view, and ends with it. Does nothing where there is none.
  static void AttachTo(QQuickItem* view, const std::shared_ptr<IWorkspaceItemInstance>& instance);

  ~AnnotationView() override;

  /// Waits for the page's ink to load, too.
  Task<> SharpenAsync() override;

  /// False also on a page whose stored ink cannot be read: a new stroke could only be saved by destroying that.
  bool IsInputEnabled() const override;
  void StartStrokeInput(const Pointer& pointer) override;
  void UpdateStrokeInput(const Pointer& pointer) override;
  void KeepDot(PointerId pointer) override;
  void EndStrokeInput(PointerId pointer) override;

  Task<QString> InkToTextAsync(QString currentText) override;
  void TextToInk() override;
  bool HasSavedInk() const override;
  bool HasNewInk() const override;

 private:
  struct Eraser {
    QPointF Last;
  };
  using StrokeInput = std::variant<std::shared_ptr<LiveStroke>, Eraser>;

  AnnotationView(AnnotationSite& site, std::shared_ptr<IWorkspaceItemInstance> instance);

  void turnPage();
  Task<> setAnnotationAsync();
  bool fadesIn() const;

  QPointF unitsOf(const Pointer& pointer) const;
  Ink::InkDrawingAttributes currentAttributes() const;
  void showEarly(const LiveStroke& stroke) const;
  Task<> storeAsync(std::shared_ptr<LiveStroke> stroke);
  std::unique_ptr<QObject> showFeedback();

  AnnotationSite& _site;
  std::shared_ptr<IWorkspaceItemInstance> _instance;
  Subscriptions _following;

  QString _pageId;
  std::shared_ptr<InkAnnotation> _annotation;           // Null while the page does not exist.
  std::shared_ptr<Ink::InkStrokeContainer> _container;  // Null until it is loaded.
  bool _isUnreadable = false;
  Subscription _followingInk;
  Task<> _loading = Framework::CompletedTask();
  LatestRun _latestPage;

  std::map<PointerId, StrokeInput> _inputs;
  std::shared_ptr<Ink::IvraInkLineAnalyzer> _analyzer;  // Made at first use.
};

}  // namespace Ivra::UI
