#pragma once
#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Collections/ReadOnlyObservableCollection.h"
#include "Ivra.Framework/UI/Lists/ViewModelList.h"

namespace Ivra::Framework::UI {

/// One view-model for each model of a list that passes a filter, in that list's order, kept in step with it.
/// A view-model that has `Cleanup()` is told when its model leaves.
template <class Model, class ViewModel>
class ObservableCollectionMapper : public ReadOnlyViewModelList<ViewModel> {
 public:
  using Pointer = std::shared_ptr<ViewModel>;
  using Converter = std::function<Pointer(const Model&)>;
  using Predicate = std::function<bool(const Model&)>;

  /// Shows `source` from now on. The filter is asked once for each model, when that comes.
  void Follow(const ObservableCollection<Model>& source, Converter converter, Predicate predicate = {}) {
    follow(source, std::move(converter), std::move(predicate));
    _reorderable = nullptr;
  }

  /// Shows `source` from now on, and reorders it too when the user reorders this list. The source has to outlive the
  /// mapper.
  void Follow(ReadOnlyObservableCollection<Model>& source, Converter converter, Predicate predicate = {}) {
    follow(source, std::move(converter), std::move(predicate));
    _reorderable = &source;
  }

  /// Stops following the source, and empties this list.
  void Dispose() {
    _following.Reset();
    reset({});
  }

  /// Moves a row here and in the source. Does nothing if the source can't be reordered.
  void Move(int from, int to) override {
    if (!_reorderable || from == to || !this->Get(from) || !this->Get(to)) return;
    const qsizetype source = placeOf(from), target = placeOf(to);
    move(source, target);
    Safe::Run([&] { _reorderable->Reorder(source, target); });
  }

 private:
  void follow(const auto& source, Converter converter, Predicate predicate) {
    _converter = std::move(converter);
    _predicate = std::move(predicate);
    _following = source.CollectionChanged.Subscribe([this](const CollectionChange<Model>& change) { apply(change); });
    reset(source.Snapshot());
  }

  void apply(const CollectionChange<Model>& change) {
    switch (change.Action) {
      case CollectionAction::Add:
        return add(change.NewIndex, change.NewItems.front());
      case CollectionAction::Remove:
        return remove(change.OldIndex);
      case CollectionAction::Replace:
        remove(change.OldIndex);
        return add(change.NewIndex, change.NewItems.front());
      case CollectionAction::Move:
        return move(change.OldIndex, change.NewIndex);
      case CollectionAction::Reset:
        return reset(change.NewItems);
    }
  }

  void add(qsizetype place, const Model& model) {
    const Pointer viewModel = convert(model);
    _places.insert(place, viewModel);
    if (viewModel) this->insertAt(rowOf(place), viewModel);
  }

  void remove(qsizetype place) {
    const Pointer viewModel = _places.takeAt(place);
    if (!viewModel) return;
    this->removeAt(rowOf(place));
    cleanUp(*viewModel);
  }

  void move(qsizetype from, qsizetype to) {
    const int row = rowOf(from);
    _places.move(from, to);
    if (_places[to]) ViewModelListModel::Move(row, rowOf(to));
  }

  void reset(const std::vector<Model>& models) {
    const std::vector<Pointer> leaving = this->Snapshot();
    std::vector<std::shared_ptr<QObject>> shown;
    _places.clear();
    for (const Model& model : models)
      if (const Pointer& viewModel = _places.emplace_back(convert(model))) shown.push_back(viewModel);
    this->replaceAll(std::move(shown));
    for (const Pointer& viewModel : leaving) cleanUp(*viewModel);
  }

  /// A model whose view-model cannot be made is left out, and the others keep their places.
  Pointer convert(const Model& model) const {
    Pointer viewModel;
    Safe::Run("onCollectionChanged", [&] {
      if (!_predicate || _predicate(model)) viewModel = _converter(model);
    });
    return viewModel;
  }

  static void cleanUp(ViewModel& viewModel) {
    if constexpr (requires { viewModel.Cleanup(); }) Safe::Run("onCollectionChanged", [&] { viewModel.Cleanup(); });
  }

  int rowOf(qsizetype place) const {
    return static_cast<int>(place - std::count(_places.begin(), _places.begin() + place, nullptr));
  }
  qsizetype placeOf(int row) const { return _places.indexOf((*this)[row]); }

  Converter _converter;
  Predicate _predicate;
  ReadOnlyObservableCollection<Model>* _reorderable = nullptr;
  QList<Pointer> _places;  // One for each model of the source; null for those that are not shown.
  Subscription _following;
};

}  // namespace Ivra::Framework::UI

namespace Ivra {
using Framework::UI::ObservableCollectionMapper;
}
