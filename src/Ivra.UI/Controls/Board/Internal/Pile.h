#pragma once
#include <QQuickItem>
#include <span>

class QQuickShaderEffectSource;

namespace Ivra::UI {

/// Holds the lower items of a crowded board and draws them into one texture, anew only when one of them changes.
/// Whatever people touch comes to the top, so a frame costs what they use, not all that lies there.
class Pile final : public QQuickItem {
 public:
  /// It lies below the other children of `canvas`.
  explicit Pile(QQuickItem& canvas);

  /// How many of these items, given from the bottom up, belong into it.
  size_t ShareOf(std::span<QQuickItem* const> items) const;
  /// Before each frame: covers the window, or does without a texture while it is empty.
  void Update();

 private:
  QQuickShaderEffectSource* _picture = nullptr;
};

}  // namespace Ivra::UI
