#pragma once
#include "Ivra.BasePlugin/Form/FormItemViewModelBase.h"

namespace Ivra::BasePlugin {

/// All that the open forms of a project hold. They follow its data together: an answer leaves it with the last question
/// that shows it, and comes back with that one, as half a text or a neighbour's tap may hide it for a moment.
class OpenForms {
 public:
  using Items = std::vector<std::shared_ptr<FormItemViewModelBase>>;

  void Add(const FormViewModel& form, const Items& items);
  void Remove(const FormViewModel& form);
  /// Whether a visible question has its answer at that key.
  bool AskFor(const QString& key) const;

 private:
  void follow(bool isNextPerson);

  Items _items;
  bool _isFollowing = false;
  Subscription _listening;
};

}  // namespace Ivra::BasePlugin
