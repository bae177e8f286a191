#pragma once
#include <QImage>
#include <list>

#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Sdk/Documents/ISlideshowFileImporter.h"

namespace Ivra::DocumentConversionPlugin {

/// Draws the pages of all documents one after the other, as PDFium demands, and the most urgent first. Those that
/// nobody waits for make way for frames and touches.
class DrawingQueue : public std::enable_shared_from_this<DrawingQueue> {
 public:
  using Drawing = std::function<QImage()>;

  Task<QImage> DrawAsync(Drawing drawing, Sdk::Urgency urgency);

 private:
  struct Job {
    Drawing Draw;
    Sdk::Urgency Urgency;
    TaskSource<QImage> Result;
  };

  Task<> workAsync();

  std::list<Job> _waiting;
  bool _isWorking = false;
};

}  // namespace Ivra::DocumentConversionPlugin
