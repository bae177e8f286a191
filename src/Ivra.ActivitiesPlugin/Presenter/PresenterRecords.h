#pragma once
#include "Ivra.ActivitiesPlugin/Common/Readable.h"
#include "Ivra.Ink/Strokes/InkStroke.h"

// What the board and a presenter's phone tell each other. Pages are counted from 0.
namespace Ivra::ActivitiesPlugin {

struct PresenterDataArgs {
  QString PresenterId;
  QString PresenterName;

  static void Fields(auto& field, auto& self) {
    field("presenterId", self.PresenterId);
    field("presenterName", self.PresenterName);
  }
};

/// Everybody who presents now.
struct PresentersActivityArgs {
  std::vector<PresenterDataArgs> Presenters;

  static void Fields(auto& field, auto& self) { field("presenters", self.Presenters); }
};

struct PresenterStartDataArgs : PresenterDataArgs {
  int PageCount = 1;
  int StartPage = 0;

  static void Fields(auto& field, auto& self) {
    PresenterDataArgs::Fields(field, self);
    field("pageCount", self.PageCount);
    field("startPage", self.StartPage);
  }
};

/// A picture of a page.
struct PageArgs {
  QString Uri;
  QString Id;
  int Index = 0;

  static void Fields(auto& field, auto& self) {
    field("uri", self.Uri);
    field("id", self.Id);
    field("index", self.Index);
  }
};

/// In shares of the page's longer side.
struct PresenterPoint {
  double X = 0;
  double Y = 0;

  static void Fields(auto& field, auto& self) {
    field("x", self.X);
    field("y", self.Y);
  }
};

struct StrokeReference {
  /// Chosen by the phone.
  QString Id;

  static void Fields(auto& field, auto& self) { field("id", self.Id); }
};

struct PresenterStroke : StrokeReference {
  QString Color;
  double Size = 0;
  std::vector<PresenterPoint> Points;

  /// Nothing where its colour, its size or a point makes no sense.
  std::optional<Ink::InkStroke> ToInk() const;

  static void Fields(auto& field, auto& self) {
    StrokeReference::Fields(field, self);
    field("color", self.Color);
    field("size", self.Size);
    field("points", self.Points);
  }
};

/// What the presenter has done on the phone.
struct PresenterPageDataArgs {
  std::optional<int> NewPage;
  /// The phone has no picture of that page yet.
  std::optional<bool> NeedsUpload;
  /// Those that the board has already are sent again.
  std::vector<PresenterStroke> Strokes;
  std::vector<StrokeReference> DeletedStrokes;

  static void Fields(auto& field, auto& self) {
    field("newPage", self.NewPage);
    field("needsUpload", self.NeedsUpload);
    field("strokes", self.Strokes, ReadableOf<PresenterStroke>());
    field("deletedStrokes", self.DeletedStrokes, ReadableOf<StrokeReference>());
  }
};

}  // namespace Ivra::ActivitiesPlugin
