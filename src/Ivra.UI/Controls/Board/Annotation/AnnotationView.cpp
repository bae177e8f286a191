#include "Ivra.UI/Controls/Board/Annotation/AnnotationView.h"

#include <QQmlComponent>
#include <QQmlEngine>
#include <cmath>
#include <numbers>

#include "Ivra.Core.UI/Model/ItemInstance.h"
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Ioc.h"
#include "Ivra.Framework/UI/VisualTreeExtensions.h"
#include "Ivra.Ink/Format/InkFormat.h"
#include "Ivra.Ink/Handwriting/IvraInkLineAnalyzer.h"
#include "Ivra.Platform/OpenGLTurn.h"
#include "Ivra.UI/Controls/Board/Annotation/EarlyInk.h"
#include "Ivra.UI/Controls/Board/Internal/QuickInternals.h"

namespace Ivra::UI {
namespace {

using Ink::InkPoint, Ink::InkStroke;

InkPoint pointAt(QPointF units, double pressure) {
  return {static_cast<float>(units.x()), static_cast<float>(units.y()), static_cast<float>(pressure)};
}

/// A light touch already gives a clear line.
double eased(double pressure) { return std::sin(std::clamp(pressure, 0.0, 1.0) * std::numbers::pi / 2); }

}  // namespace

void AnnotationView::AttachTo(QQuickItem* view, const std::shared_ptr<IWorkspaceItemInstance>& instance) {
  const std::vector<AnnotationSite*> sites = FindChildrenImplementing<AnnotationSite>(view);
  if (!sites.empty() && !sites.front()->Content()) new AnnotationView(*sites.front(), instance);
}

AnnotationView::AnnotationView(AnnotationSite& site, std::shared_ptr<IWorkspaceItemInstance> instance)
    : InkCanvas(&site), _site(site), _instance(std::move(instance)) {
  site.SetContent(this);
  SetMask(site.Mask);
  connect(&site, &AnnotationSite::maskChanged, this, [this] { SetMask(_site.Mask); });
  connect(&site, &AnnotationSite::inkStateChanged, this, [this] {
    if (_site.State == AnnotationSite::InkState::InkAnalyzed && _annotation) _annotation->Invalidate();
  });
  _following += _instance->CurrentPageChanged.Subscribe([this] {
    if (_pageId != _instance->CurrentPageId()) turnPage();
  });
  _following += ItemInstance::From(_instance->Instance())->PageCreated.Subscribe([this](const QString& id) {
    if (id == _pageId) Safe::Forget("setAnnotation", _loading = setAnnotationAsync());
  });
  turnPage();
}

AnnotationView::~AnnotationView() {
  if (_analyzer) _analyzer->Initialize();  // Or it would take strokes away for a text that nobody gets.
}

// The page

/// Strokes under way end on the page that they began on.
void AnnotationView::turnPage() {
  while (!_inputs.empty()) EndStrokeInput(_inputs.begin()->first);
  DropAll();
  if (_analyzer) _analyzer->Initialize();
  _pageId = _instance->CurrentPageId();
  Safe::Forget("setAnnotation", _loading = setAnnotationAsync());
}

// The view may die at any await, which stops the run.
Task<> AnnotationView::setAnnotationAsync() {
  const std::stop_token run = _latestPage.Restart();
  const auto page = _instance->Instance()->FindPage(_pageId);
  _annotation = page ? page->Annotation() : nullptr;
  _container.reset();
  _isUnreadable = false;
  SetStrokes(nullptr, false);
  _site.SetStrokeContainer(nullptr);
  _followingInk.Reset();
  if (!_annotation) co_return;
  _followingInk = _annotation->Invalidated.Subscribe([this] { Q_EMIT _site.inkChanged(); });

  try {
    const auto container = co_await _annotation->GetStrokeContainerAsync();
    if (run.stop_requested()) co_return;
    _container = container;
    SetStrokes(container, fadesIn());
    _site.SetStrokeContainer(container);
  } catch (const Ink::DamagedInkException& damage) {
    if (run.stop_requested()) throw;
    _isUnreadable = true;
    SetStrokes(std::make_shared<Ink::InkStrokeContainer>(damage.Readable), fadesIn());
    throw;
  }
}

/// What comes before its window shows is simply there.
bool AnnotationView::fadesIn() const {
  const bool isUnseen = window() && !window()->isVisible();
  return !_site.DisableAnimations && !_instance->RenderOnly() && !isUnseen;
}

Task<> AnnotationView::SharpenAsync() {
  const QPointer self(this);
  while (self && !_loading.IsDone()) co_await FailureOf(_loading);
  if (self) co_await DrawAsync();
}

// Drawing and erasing

bool AnnotationView::IsInputEnabled() const { return _site.IsInputEnabled && !_isUnreadable && !size().isEmpty(); }

QPointF AnnotationView::unitsOf(const Pointer& pointer) const {
  return mapFromScene(pointer.ScenePosition) / Ink::PixelsPerUnit(size());
}

Ink::InkDrawingAttributes AnnotationView::currentAttributes() const {
  const Ink::Ink ink = _instance->CurrentInk();
  const double thickness = ink.Pen.Thickness / Ink::PixelsPerUnit(size());
  return {.Color = Ink::Ink::GetColor(ink.InkColor, ink.Pen.Highlight),
          .Size = {thickness, thickness},
          .DrawAsHighlighter = ink.Pen.Highlight};
}

void AnnotationView::StartStrokeInput(const Pointer& pointer) {
  const bool isOnPage = contains(mapFromScene(pointer.ScenePosition));  // A view may give ink only a part of its item.
  if (!IsInputEnabled() || !isOnPage || _inputs.contains(pointer.Id)) return;
  if (pointer.IsEraser || _instance->CurrentInk().Pen == Ink::Pen::Eraser()) {
    _inputs[pointer.Id] = Eraser{unitsOf(pointer)};
    return;
  }
  _inputs[pointer.Id] = std::make_shared<LiveStroke>(LiveStroke{.Attributes = currentAttributes()});
  UpdateStrokeInput(pointer);
}

void AnnotationView::UpdateStrokeInput(const Pointer& pointer) {
  const auto input = _inputs.find(pointer.Id);
  if (input == _inputs.end() || size().isEmpty()) return;
  const QPointF place = unitsOf(pointer);
  auto* eraser = std::get_if<Eraser>(&input->second);
  if (!eraser) {
    const auto& stroke = std::get<std::shared_ptr<LiveStroke>>(input->second);
    Extend(stroke, pointAt(place, eased(pointer.Pressure)));
    if (Platform::OpenGLTurn::IsSoftware()) showEarly(*stroke);
    return;
  }

  const QLineF way(std::exchange(eraser->Last, place), place);
  const bool stillErases = pointer.IsEraser || _instance->CurrentInk().Pen == Ink::Pen::Eraser();
  if (stillErases && _container && _container->EraseAlong(way)) _annotation->Invalidate();
}

/// The newest piece, unless it belongs below other ink, or something that would take a press lies over it.
void AnnotationView::showEarly(const LiveStroke& stroke) const {
  const auto& [pen, points] = stroke;
  if (!window() || points.size() < 2 || pen.DrawAsHighlighter || !_site.Mask.isEmpty()) return;
  const double unit = Ink::PixelsPerUnit(size()), density = window()->effectiveDevicePixelRatio();
  const QPointF from = mapToScene(points.end()[-2].Position() * unit), to = mapToScene(points.back().Position() * unit);
  const auto mayCover = [this](const QQuickItem& item) { return &item == this || item.acceptedMouseButtons(); };
  const auto isSeenAt = [&](QPointF place) { return TopmostAt(*window()->contentItem(), place, mayCover) == this; };
  if (!isSeenAt(from) || !isSeenAt(to)) return;
  const double scale = QLineF(mapToScene({0, 0}), mapToScene({unit, 0})).length() * density;
  const double width = pen.Size.width() * pen.TipScale(points.back().Pressure) * scale;
  EarlyInk::Of(*window()).Draw({{from * density, to * density}, width, pen.Color});
}

void AnnotationView::KeepDot(PointerId pointer) {
  const auto input = _inputs.find(pointer);
  const auto* stroke = input == _inputs.end() ? nullptr : std::get_if<std::shared_ptr<LiveStroke>>(&input->second);
  if (stroke && (*stroke)->Points.size() == 1) Extend(*stroke, (*stroke)->Points.front());
}

void AnnotationView::EndStrokeInput(PointerId pointer) {
  const auto ended = _inputs.extract(pointer);
  if (!ended || std::holds_alternative<Eraser>(ended.mapped())) return;
  const std::shared_ptr<LiveStroke> stroke = std::get<0>(ended.mapped());
  if (stroke->Points.size() < 2) return Drop(stroke);
  Safe::Forget(storeAsync(stroke));
}

/// It stays live until its page's ink is loaded.
Task<> AnnotationView::storeAsync(std::shared_ptr<LiveStroke> stroke) {
  const QPointer self(this);
  const auto annotation = _instance->Instance()->GetOrCreatePage(_pageId)->Annotation();
  const auto failure = co_await FailureOf(annotation->AppendAsync({stroke->Points, stroke->Attributes}));
  if (self) Drop(stroke);
  if (failure) std::rethrow_exception(failure);
}

// Handwriting

Task<QString> AnnotationView::InkToTextAsync(QString currentText) {
  if (!_container) co_return currentText;
  if (!_analyzer) {
    _analyzer = MakeShared<Ink::IvraInkLineAnalyzer>(Resolve<Ink::IInkRecognizer>());
    _analyzer->Initialize();
  }
  const auto analyzer = _analyzer;
  const auto annotation = _annotation;
  annotation->BeginConversion();
  const std::unique_ptr<QObject> feedback = showFeedback();
  if (!co_await analyzer->AnalyzeInkStrokesAsync(_container)) co_return currentText;
  annotation->PutAside(analyzer->TakenStrokes());
  const QString text = analyzer->RecognizedLines().join("\r\n");
  co_return currentText.isEmpty() ? text : currentText + '\n' + text;
}

std::unique_ptr<QObject> AnnotationView::showFeedback() {
  QQmlComponent feedback(qmlEngine(&_site), QUrl("qrc:/Ivra/UI/Controls/Board/Annotation/AnalyzerFeedback.qml"));
  return std::unique_ptr<QObject>(
      feedback.createWithInitialProperties({{"parent", QVariant::fromValue<QQuickItem*>(this)}}));
}

void AnnotationView::TextToInk() {
  if (_container && HasSavedInk()) _annotation->BringBack();
}

bool AnnotationView::HasSavedInk() const { return _annotation && !_annotation->SetAside().isEmpty(); }
bool AnnotationView::HasNewInk() const { return _annotation && _annotation->HasNewInk(); }

}  // namespace Ivra::UI
