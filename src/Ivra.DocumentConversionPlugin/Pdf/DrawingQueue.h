#pragma once
#include <QImage>

#include "Ivra.DocumentConversionPlugin/Import/TurnQueue.h"

namespace Ivra::DocumentConversionPlugin {

/// Draws the pages of all documents one after the other, as PDFium demands, and the most urgent first. Those that
/// nobody waits for make way for frames and touches.
class DrawingQueue : public std::enable_shared_from_this<DrawingQueue> {
 public:
  using Drawing = std::function<QImage()>;

  Task<QImage> DrawAsync(Drawing drawing, Sdk::Urgency urgency);

 private:
  TurnQueue _turns;
};

}  // namespace Ivra::DocumentConversionPlugin
