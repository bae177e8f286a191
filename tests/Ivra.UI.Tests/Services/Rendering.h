#pragma once
#include "../Controls/Board/Cards.h"
#include "Ivra.Ink/InkAnnotation.h"
#include "Ivra.Sdk/Board/BoardTransform.h"
#include "Ivra.UI/Services/Render/RenderService.h"

namespace Ivra::UI {

/// Cards of one colour each, on the board or off it.
class Rendering : public Cards {
 protected:
  /// `more` is QML inside its view.
  std::shared_ptr<Core::Item> colored(const QString& color, const QString& more = {}, const QString& metadata = "{}") {
    return card(metadata, QString("color: '%1'\n AnnotationSite { anchors.fill: parent }\n %2").arg(color, more));
  }
  std::shared_ptr<IItemInstance> offBoard(const std::shared_ptr<Core::Item>& item) {
    return _board.Project->CreateItemInstance(item);
  }
  /// Its centre and its width are fractions of the host.
  std::shared_ptr<IItemInstance> stick(const std::shared_ptr<Core::Item>& item, IItemInstance& host, QPointF centre,
                                       double width, double zIndex = 0, double angle = 0) {
    const auto stuck = _board.Project->CreateItemInstance(item, host.CurrentPage());
    stuck->Data().SetValue("board.position",
                           Sdk::BoardTransform{centre.x(), centre.y(), 200, 100, angle, width}.Serialize());
    stuck->Data().SetValue("board.zindex", zIndex);
    return stuck;
  }
  /// A thick black line across the page, a tenth of its longer side from the top.
  static void drawLine(IItemInstancePage& page) {
    const Ink::InkStroke line({{-200, 100, 0.5}, {500, 100, 0.5}, {1200, 100, 0.5}},
                              {.Color = Qt::black, .Size = {40, 40}});
    Testing::WaitFor(page.Annotation()->AppendAsync(line));
  }

  std::shared_ptr<RenderService> _renderer = MakeShared<RenderService>();
};

}  // namespace Ivra::UI
