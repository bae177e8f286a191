#pragma once
#include <set>

#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::UI::Editor {

/// One view-model for each model of a long list that is known as a whole. Views hear only of what differs from before,
/// so that they stay where they are.
template <class Model, class ViewModel>
class SyncedViewModelList final : public Framework::UI::ReadOnlyViewModelList<ViewModel> {
 public:
  using Make = std::function<std::shared_ptr<ViewModel>(const Model&)>;

  explicit SyncedViewModelList(Make make) : _make(std::move(make)) {}

  const std::vector<Model>& Models() const { return _models; }

  /// A model that was there before keeps its view-model, unless very many change at once: then all are made anew, when
  /// they are asked for.
  void Show(const std::vector<Model>& models) {
    if (_models.empty()) return showAnew(models);
    const int first = static_cast<int>(std::ranges::mismatch(_models, models).in1 - _models.begin());
    int oldEnd = static_cast<int>(_models.size()), newEnd = static_cast<int>(models.size());
    while (oldEnd > first && newEnd > first && _models[oldEnd - 1] == models[newEnd - 1]) --oldEnd, --newEnd;

    if (std::max(oldEnd, newEnd) - first > MostChanges) return showAnew(models);

    const std::set<Model> staying(models.begin() + first, models.begin() + newEnd);
    for (int i = oldEnd - 1; i >= first; --i)
      if (!staying.contains(_models[i])) remove(i);
    for (int i = first; i < newEnd; ++i) {
      const auto found = std::find(_models.begin() + i, _models.end(), models[i]);
      if (found == _models.end())
        insert(i, models[i]);
      else if (found != _models.begin() + i)
        move(static_cast<int>(found - _models.begin()), i);
    }
  }

  void Move(int, int) override {}

 private:
  static constexpr int MostChanges = 200;

  void showAnew(const std::vector<Model>& models) {
    _models = models;
    this->replaceAll(static_cast<int>(_models.size()), [this](int index) { return _make(_models[index]); });
  }

  // Each makes the view-models that it touches before it changes the places by which these are made.

  void remove(int index) {
    this->Get(index);
    _models.erase(_models.begin() + index);
    this->removeAt(index);
  }
  void insert(int index, const Model& model) {
    _models.insert(_models.begin() + index, model);
    this->insertAt(index, _make(model));
  }
  void move(int from, int to) {
    this->Get(from), this->Get(to);
    std::rotate(_models.begin() + to, _models.begin() + from, _models.begin() + from + 1);
    Framework::UI::ViewModelListModel::Move(from, to);
  }

  Make _make;
  std::vector<Model> _models;
};

}  // namespace Ivra::UI::Editor
