#pragma once
#include <QImage>

#include "Ivra.DocumentConversionPlugin/Import/TurnQueue.h"

namespace Ivra::DocumentConversionPlugin {

/// Draws the pages of all documents one after the other, as PDFium demands, and the most urgent first. Those that
/// nobody waits for make way for frames and touches. A page that takes long, such as a large plan, lets others pass.
class DrawingQueue : public std::enable_shared_from_this<DrawingQueue> {
 public:
  using Drawing = std::function<QImage()>;
  using OwnProcess = std::function<Task<QImage>()>;

  /// `elsewhere` draws the same page in a process of its own. Without it, the page lets nobody pass.
  Task<QImage> DrawAsync(Drawing drawing, Sdk::Urgency urgency, OwnProcess elsewhere = {});

 private:
  /// Once the `page` has ended or takes long, and there is room for the next.
  Task<> passOnAsync(Subscription turn, Task<QImage> page);

  TurnQueue _turns;
  int _pages = 0;  // Being drawn.
};

}  // namespace Ivra::DocumentConversionPlugin
