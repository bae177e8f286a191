#pragma once
#include <QtQml/qqmlregistration.h>

#include "Ivra.Framework/Core/Async/LatestRun.h"
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Core/ObservableObject.h"

namespace Ivra::BasePlugin {

/// Lets one page follow another without a flash. The engine shows a new page without its zoom, and lays it out anew for
/// that: it would shrink and grow. So a picture of what was there stands in its place meanwhile.
class PageCurtain : public Framework::ObservableObject {
  Q_OBJECT
  QML_ELEMENT

 public:
  enum class Moment { None, ShowsSomething, HasItsSize, IsDrawn };
  Q_ENUM(Moment)

 private:
  /// The picture stands there, or is about to be taken.
  IVRA_READONLY_PROPERTY(bool, IsDown, isDown, false)
  /// The page has taken its first size, and may have its zoom.
  IVRA_READONLY_PROPERTY(bool, IsLaid, isLaid, false)
  /// What the page is to tell next.
  IVRA_READONLY_PROPERTY(Ivra::BasePlugin::PageCurtain::Moment, Awaited, awaited, Moment::None)

 public:
  explicit PageCurtain(QObject* parent = nullptr) : ObservableObject(parent) {}

  /// The page is about to go to another.
  Q_INVOKABLE void OnLeaving();
  /// All of the next one has come, or the page has stayed after all.
  Q_INVOKABLE void OnArrived();
  Q_INVOKABLE void OnPictured() { _picture.SetResult(); }
  Q_INVOKABLE void OnTold(int moment);
  /// Shows whatever is there.
  Q_INVOKABLE void Open();

 private:
  Task<> leaveAsync(std::stop_token run);
  Task<> arriveAsync(std::stop_token run);
  Task<> lowerAsync();
  Task<> pageAsync(Moment moment);

  TaskSource<> _picture, _told;
  Framework::LatestRun _change;
};

}  // namespace Ivra::BasePlugin
