#pragma once
#include <QCache>
#include <deque>
#include <map>

#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/Imaging/PictureSource.h"

namespace Ivra::Framework {

/// How many pixels a picture is wanted with. Only a drawing is ever enlarged.
struct PictureSize {
  QSizeF Box;
  /// It covers the box, rather than fitting inside.
  bool Covers = false;
  /// 0 for no limit.
  int MaxHeight = 0;

  /// What that means for a picture of this size, if it could be enlarged.
  QSize Of(QSize full) const;
  bool operator==(const PictureSize&) const = default;
};

struct Picture {
  /// Upright, as `DecodeImage` gives them.
  QImage Pixels;
  /// The size of the original.
  QSize FullSize;
  /// A larger box would bring more detail.
  bool CanGrow = false;
};

/// Decodes pictures in the background, a few at a time from each drive, and keeps those used last. All who want the
/// same picture at the same size share one decoding. A file that has changed is read anew, and a failure is not
/// remembered.
class PictureCache {
 public:
  /// The limit for pictures that are decoded once for all sizes in which they are shown: every graphics card takes
  /// that.
  static constexpr int LongestSide = 4096;
  /// The limit for those that get as many pixels as they have on the screen, so that an enlarged photo shows all of its
  /// own. That is as much as cameras of 60 megapixels give, while a scanned plan could fill the memory. Qt shrinks them
  /// for a graphics card that takes fewer.
  static constexpr int LongestShownSide = 9600;

  /// The one that all views use.
  static PictureCache& Shared();

  /// It must outlive its tasks.
  explicit PictureCache(qsizetype capacityInBytes) : _pictures(capacityInBytes) {}

  /// Fails for what is no picture. A decoding that nobody wants any more when its turn comes is cancelled.
  /// Without `keep`, it does not take the place of others here, and comes before those that are kept: somebody has
  /// opened it, and they are tiles. Of what was opened, the latest comes first, after files much smaller than it.
  Task<Picture> GetAsync(PictureSource source, PictureSize size, std::stop_token token = {}, bool keep = true);

  qsizetype UsedBytes() const { return _pictures.totalCost(); }

 private:
  struct Request {
    PictureSource Source;
    PictureSize Size;
    bool Keep = false;
    std::vector<std::stop_token> Askers;
    TaskSource<Picture> Answer;
  };

  /// The requests for pictures from one drive, as another may never answer.
  struct Queue {
    std::deque<QString> Waiting;
    int Workers = 0;
  };

  Task<> workAsync(Queue& queue);
  void keep(const QString& key, const Picture& picture);

  QCache<QString, Picture> _pictures;
  QHash<QString, QString> _large;        // The key of each content's large one.
  std::map<QString, Request> _requests;  // Waiting, or being decoded.
  std::map<quint64, Queue> _queues;      // By drive.
};

}  // namespace Ivra::Framework
