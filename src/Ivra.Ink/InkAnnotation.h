#pragma once
#include <QString>
#include <memory>
#include <optional>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Ink/Strokes/InkStroke.h"

namespace Ivra::Ink {

class InkStrokeContainer;

/// The ink of one page: the text that a project stores, and the strokes that a view edits. Each is made from the
/// other on the pool, and only when somebody needs it. Made by `MakeShared`.
class InkAnnotation : public std::enable_shared_from_this<InkAnnotation> {
 public:
  explicit InkAnnotation(QString cachedData = {}, QString setAside = {}, bool hasNewInk = false);

  Event<> Invalidated;

  bool IsEmpty() const { return _isEmpty; }

  /// Base64 of the ink format; empty without strokes. It lags behind the strokes until `EnsureSerializedAsync`.
  /// Ink that nobody changed, or that cannot be read, keeps the very text it came with.
  const QString& CachedData() const { return _cachedData; }
  /// Brings `CachedData` up to the moment of this call, and gives it.
  Task<QString> EnsureSerializedAsync();

  /// Strokes that became text, in the format of `CachedData`. A project stores them, but until `BringBack` they are no
  /// ink: nobody sees or exports them.
  const QString& SetAside() const { return _setAside; }
  /// Whether something was written since the last conversion to text, be it that this found no words.
  bool HasNewInk() const { return _hasNewInk && !_isEmpty && !_setAside.isEmpty(); }
  /// To be called before the ink is read for words. Throws a `DamagedInkException` where `SetAside` can take no more.
  void BeginConversion();
  /// Adds to `SetAside`, in the instant in which the strokes leave the container, so that no backup misses them.
  void PutAside(const std::vector<InkStroke>& strokes);
  /// For a page whose strokes are loaded.
  void BringBack();

  /// Always the same one. Fails with a `DamagedInkException`; the next call tries again.
  Task<std::shared_ptr<InkStrokeContainer>> GetStrokeContainerAsync();
  /// A snapshot, for `PaintInk` on any thread. Of ink that is damaged, the strokes that can be read.
  Task<std::vector<InkStroke>> GetStrokesAsync();
  /// Whoever changed the container says so.
  void Invalidate();
  /// Adds the stroke and invalidates: at once where the strokes are loaded, else as soon as they are.
  Task<> AppendAsync(InkStroke stroke);

  /// For ink from outside, such as a presenter's telephone: no view needs to show the page. The ids take it back.
  Task<std::vector<StrokeId>> AddStrokesAsync(std::vector<InkStroke> strokes);
  /// Ignores those that somebody else has removed.
  Task<> RemoveStrokesAsync(std::vector<StrokeId> strokes);

  /// Grows with every `Invalidate`.
  quint64 Revision() const { return _revision; }
  bool Modified() const { return _savedRevision != _revision; }
  /// `CachedData` has been stored. What was drawn since it was made stays modified. False if there was nothing new.
  bool ResetModified() { return std::exchange(_savedRevision, _cachedRevision) != _cachedRevision; }

 private:
  Task<std::shared_ptr<InkStrokeContainer>> loadAsync();
  std::vector<InkStroke> strokesAside() const;

  QString _cachedData;
  QString _setAside;
  bool _hasNewInk;
  bool _isEmpty;
  std::shared_ptr<InkStrokeContainer> _container;
  std::optional<Task<std::shared_ptr<InkStrokeContainer>>> _loading;
  quint64 _revision = 0, _cachedRevision = 0, _savedRevision = 0;
  quint64 _containerRevision = 0;  // As of the last `Invalidate`.
};

}  // namespace Ivra::Ink

namespace Ivra {
using Ink::InkAnnotation;
}
