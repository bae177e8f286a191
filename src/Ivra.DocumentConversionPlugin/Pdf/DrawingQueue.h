#pragma once
#include <list>

#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Sdk/Documents/ISlideshowFileImporter.h"

namespace Ivra::DocumentConversionPlugin {

/// Draws the pages of all documents one after the other, the most urgent first, and always on the same thread:
/// PDFium bears no second one, and only one page's pixels are in memory at a time.
class DrawingQueue : public std::enable_shared_from_this<DrawingQueue> {
 public:
  using Drawing = std::function<QByteArray()>;

  Task<QByteArray> DrawAsync(Drawing drawing, Sdk::Urgency urgency);

 private:
  struct Job {
    Drawing Draw;
    Sdk::Urgency Urgency;
    TaskSource<QByteArray> Result;
  };

  Task<> workAsync();

  std::list<Job> _waiting;
  bool _isWorking = false;
};

}  // namespace Ivra::DocumentConversionPlugin
