/*
 * Keeps a page's ink as a text and, once asked for, as a container of strokes. The container is
 * loaded from the text and shared; when it changes, `_revision` moves ahead of `_cachedRevision`,
 * and the text is written anew at the next request. Whoever changes the container must call
 * `Invalidate` afterwards, or the old text is still given out. Strokes that are put aside have a
 * text of their own.
 */
#include "Ivra.Ink/InkAnnotation.h"

#include "Ivra.Framework/Core/Async/HomeTurns.h"
#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Ink/Format/InkFormat.h"
#include "Ivra.Ink/Strokes/InkStrokeContainer.h"

namespace Ivra::Ink {

InkAnnotation::InkAnnotation(QString cachedData, QString setAside, bool hasNewInk)
    : _cachedData(std::move(cachedData)),
      _setAside(std::move(setAside)),
      _hasNewInk(hasNewInk),
      _isEmpty(_cachedData.isEmpty()) {}

Task<QString> InkAnnotation::EnsureSerializedAsync() {
  const auto self = shared_from_this();
  if (_loading && !_loading->IsDone()) co_await FailureOf(*_loading);  // Appended strokes may be waiting for it.
  // `Invalidate` lets the two revisions part only after a change to the container, so below this
  // line there is one to read.
  if (_cachedRevision == _revision) co_return _cachedData;

  // Noted together with the strokes, before the wait, because more changes may come while the text
  // is written.
  const quint64 revision = _revision;
  const auto text = std::make_shared<QString>();  // Backups wait for it.
  co_await Framework::RunUrgently([strokes = _container->GetStrokes(), text] { *text = WriteInkText(strokes); });
  // Writes may end out of order: if revision 5 is already cached, the text of revision 4 is
  // dropped and the newer one returned.
  if (revision > _cachedRevision) {
    _cachedData = *text;
    _cachedRevision = revision;
  }
  co_return _cachedData;
}

Task<std::shared_ptr<InkStrokeContainer>> InkAnnotation::GetStrokeContainerAsync() {
  // Callers share a load that is under way or done; after a failure the next call tries again.
  if (!_loading || _loading->Failure()) _loading = loadAsync();
  return *_loading;
}

Task<std::vector<InkStroke>> InkAnnotation::GetStrokesAsync() {
  try {
    co_return (co_await GetStrokeContainerAsync())->GetStrokes();
  } catch (const DamagedInkException& damage) {
    Logger("InkAnnotation").Warn("Only a part of a page's ink can be shown.", std::current_exception());
    co_return damage.Readable;
  }
}

Task<std::shared_ptr<InkStrokeContainer>> InkAnnotation::loadAsync() {
  const auto self = shared_from_this();
  if (_cachedData.isEmpty())
    _container = std::make_shared<InkStrokeContainer>();
  else
    _container = co_await RunInBackground(
        [text = _cachedData] { return std::make_shared<InkStrokeContainer>(ReadInk(text.toLatin1())); });
  // Strokes that came from the text are no change, so `Invalidate` compares with the revision
  // after loading.
  _containerRevision = _container->Revision();
  co_return _container;
}

// Also called for changes outside the container, such as strokes put aside. The cache then moves
// along, say both revisions from 3 to 4, and the text stays valid. An emptied container needs no
// writing either, as its text is simply cleared.
void InkAnnotation::Invalidate() {
  bool isCacheCurrent = _cachedRevision == _revision;
  if (_container && _container->Revision() != _containerRevision) {
    _containerRevision = _container->Revision();
    _isEmpty = _container->IsEmpty();
    if (_isEmpty) _cachedData.clear();
    isCacheCurrent = _isEmpty;
  }
  ++_revision;
  if (isCacheCurrent) _cachedRevision = _revision;
  Invalidated.Raise();
}

Task<> InkAnnotation::AppendAsync(InkStroke stroke) {
  const auto self = shared_from_this();
  (co_await GetStrokeContainerAsync())->AddStroke(stroke);
  _hasNewInk = true;
  Invalidate();
}

std::vector<InkStroke> InkAnnotation::strokesAside() const {
  return _setAside.isEmpty() ? std::vector<InkStroke>() : ReadInk(_setAside.toLatin1());
}

void InkAnnotation::BeginConversion() {
  strokesAside();  // Fails where they are damaged.
  const bool hadNewInk = HasNewInk();
  _hasNewInk = false;
  if (hadNewInk) Invalidate();
}

// Reads the old text and writes all strokes anew. If the old text is damaged, this throws before
// anything has changed.
void InkAnnotation::PutAside(const std::vector<InkStroke>& strokes) {
  std::vector<InkStroke> all = strokesAside();
  std::ranges::copy(strokes, std::back_inserter(all));
  _setAside = WriteInkText(all);
  Invalidate();
}

// The container must be loaded by now, as nothing here waits for it. A damaged text throws before
// the first stroke is added.
void InkAnnotation::BringBack() {
  for (const InkStroke& stroke : strokesAside()) _container->AddStroke(stroke);
  _setAside.clear();
  Invalidate();
}

Task<std::vector<StrokeId>> InkAnnotation::AddStrokesAsync(std::vector<InkStroke> strokes) {
  const auto self = shared_from_this();
  const auto container = co_await GetStrokeContainerAsync();
  std::vector<StrokeId> ids;
  for (const InkStroke& stroke : strokes) ids.push_back(container->AddStroke(stroke));
  // With nothing added, neither the mark for new ink nor the revision changes.
  if (ids.empty()) co_return ids;
  _hasNewInk = true;
  Invalidate();
  co_return ids;
}

Task<> InkAnnotation::RemoveStrokesAsync(std::vector<StrokeId> strokes) {
  const auto self = shared_from_this();
  const auto container = co_await GetStrokeContainerAsync();
  bool hasChanged = false;
  // `|=` removes every stroke, where `||` would stop calling `Remove` after the first success.
  for (const StrokeId stroke : strokes) hasChanged |= container->Remove(stroke);
  if (hasChanged) Invalidate();
}

}  // namespace Ivra::Ink
