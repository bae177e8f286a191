#pragma once
#include <QtQml/qqmlregistration.h>
#include <QAbstractListModel>
#include <functional>
#include <memory>
#include <vector>

namespace Ivra::Framework::UI {

/// A list of view-models as QML sees it; a delegate says `required property DieViewModel modelData`.
/// C++ uses `ViewModelList<T>` or `ObservableCollectionMapper`. Expose it with `IVRA_LIST`.
///
/// What leaves the list lives on until the next frame, when the views have dropped its delegate.
class ViewModelListModel : public QAbstractListModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("A view-model owns the list.")
  Q_PROPERTY(int count READ Count NOTIFY countChanged)

 public:
  ViewModelListModel();

  int Count() const { return static_cast<int>(_rows.size()); }
  bool IsEmpty() const { return _rows.empty(); }

  /// The view-model in that row, or null. `IndexOf` gives the view-model's row, or -1.
  Q_INVOKABLE QObject* Get(int index) const;
  Q_INVOKABLE int IndexOf(const QObject* viewModel) const;

  /// Moves a row to where the user has dragged it. Positions outside the list are ignored.
  Q_INVOKABLE virtual void Move(int from, int to);

  int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : Count(); }
  QVariant data(const QModelIndex& index, int role) const override;
  QHash<int, QByteArray> roleNames() const override;

 Q_SIGNALS:
  void countChanged();

 protected:
  using Row = std::shared_ptr<QObject>;

  const Row& rowAt(int index) const;
  void insertAt(int index, Row row);
  void removeAt(int index);
  void replaceAll(std::vector<Row> rows);
  /// Replaces all rows by `count` new ones, each of which is made when it is first asked for. Such rows can't be moved.
  void replaceAll(int count, std::function<Row(int index)> make);

 private:
  mutable std::vector<Row> _rows;  // Null where it is still to be made.
  std::function<Row(int)> _make;
};

}  // namespace Ivra::Framework::UI

/// Shows a list that is a data member to QML: `IVRA_LIST(dice)` for `_dice`.
#define IVRA_LIST(qmlName)                                                                   \
  Q_PROPERTY(Ivra::Framework::UI::ViewModelListModel* qmlName READ qmlName##ForQml CONSTANT) \
  Ivra::Framework::UI::ViewModelListModel* qmlName##ForQml() { return &_##qmlName; }
