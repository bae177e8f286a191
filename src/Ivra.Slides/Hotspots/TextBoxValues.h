#pragma once
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"
#include "Ivra.Slides/Model/Slide.h"

namespace Ivra::Slides {

/// The texts in the boxes of one instance, which keeps each under "textbox" and the box's id.
class TextBoxValues {
 public:
  /// `slides` are all slides that the instance shows.
  TextBoxValues(const IWorkspaceItemInstance& instance, std::span<const Slide> slides);

  /// The text that was typed into the box. A box that was moved in its document has another id since: where there is no
  /// doubt which it was, its text is still found.
  QString GetTextBoxValue(const InteractiveTextBox& box) const;
  /// Keeps the text that was typed into the box. An instance that is only drawn into a picture stores nothing.
  void SetTextBoxValue(const InteractiveTextBox& box, const QString& text);

  std::shared_ptr<IProject> Project() const { return _instance->Project(); }
  /// Nobody can close it.
  bool AreOnBackground() const;

 private:
  std::shared_ptr<IItemInstance> _instance;
  bool _isRenderOnly;
  QStringList _allKeys;
  QHash<QString, QString> _unstored;
};

}  // namespace Ivra::Slides
