#pragma once
#include "Ivra.Framework/UI/Lists/ViewModelListModel.h"

namespace Ivra::Framework::UI {

/// A list of view-models, for reading.
template <class ViewModel>
class ReadOnlyViewModelList : public ViewModelListModel {
 public:
  using Pointer = std::shared_ptr<ViewModel>;

  Pointer operator[](int index) const { return std::static_pointer_cast<ViewModel>(rowAt(index)); }

  std::vector<Pointer> Snapshot() const {
    std::vector<Pointer> all;
    for (int i = 0; i < Count(); ++i) all.push_back((*this)[i]);
    return all;
  }
};

/// A list of view-models that its owner fills by hand.
template <class ViewModel>
class ViewModelList : public ReadOnlyViewModelList<ViewModel> {
 public:
  using Pointer = std::shared_ptr<ViewModel>;

  void Add(Pointer viewModel) { Insert(this->Count(), std::move(viewModel)); }
  void Insert(int index, Pointer viewModel) { this->insertAt(index, std::move(viewModel)); }
  void RemoveAt(int index) { this->removeAt(index); }

  /// Removes the view-model, and tells whether it was in the list.
  bool Remove(const ViewModel* viewModel) {
    const int index = this->IndexOf(viewModel);
    if (index >= 0) RemoveAt(index);
    return index >= 0;
  }

  /// Replaces all rows at once, with one notification.
  void Reset(const std::vector<Pointer>& viewModels) { this->replaceAll({viewModels.begin(), viewModels.end()}); }
  void Clear() { Reset({}); }
};

/// A list for thousands of rows, of which a view shows a few: each view-model is made when its row is first asked for.
template <class ViewModel>
class LazyViewModelList : public ReadOnlyViewModelList<ViewModel> {
 public:
  /// `make` gives the view-model of one model, and never fails.
  template <class Model>
  void Reset(std::vector<Model> models, auto make) {
    const int count = static_cast<int>(models.size());
    this->replaceAll(count, [models = std::move(models), make](int index) { return make(models[index]); });
  }
  void Clear() { this->replaceAll(0, {}); }
  void Move(int, int) override {}
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::LazyViewModelList, Framework::UI::ViewModelList;
}
