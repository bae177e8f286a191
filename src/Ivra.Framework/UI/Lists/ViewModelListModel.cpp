#include "Ivra.Framework/UI/Lists/ViewModelListModel.h"

#include <QGuiApplication>
#include <QQuickWindow>

#include "Ivra.Framework/Core/Ownership.h"

namespace Ivra::Framework::UI {
namespace {

/// A `ListView` applies changes only when it prepares a frame; until then its delegates still read their view-models.
/// Then it deletes them later, and so the object has to go later still.
void releaseAfterFrame(std::shared_ptr<const void> object) {
  for (QWindow* each : QGuiApplication::topLevelWindows()) {
    auto* window = qobject_cast<QQuickWindow*>(each);
    if (!window || !window->isExposed()) continue;
    auto* keeper = new QObject(window);
    QObject::connect(keeper, &QObject::destroyed, [object] {});
    QObject::connect(window, &QQuickWindow::afterAnimating, keeper, &QObject::deleteLater);
    window->update();
  }
  ReleaseLater(std::move(object));
}

}  // namespace

ViewModelListModel::ViewModelListModel() { KeepCppOwnership(this); }

QObject* ViewModelListModel::Get(int index) const {
  return index >= 0 && index < Count() ? rowAt(index).get() : nullptr;
}

const ViewModelListModel::Row& ViewModelListModel::rowAt(int index) const {
  Row& row = _rows.at(index);
  if (!row) row = _make(index);
  return row;
}

int ViewModelListModel::IndexOf(const QObject* viewModel) const {
  const auto found = std::ranges::find(_rows, viewModel, &Row::get);
  return !viewModel || found == _rows.end() ? -1 : static_cast<int>(found - _rows.begin());
}

void ViewModelListModel::Move(int from, int to) {
  if (from == to || !Get(from) || !Get(to)) return;
  beginMoveRows({}, from, from, {}, to > from ? to + 1 : to);
  Row row = std::move(_rows[from]);
  _rows.erase(_rows.begin() + from);
  _rows.insert(_rows.begin() + to, std::move(row));
  endMoveRows();
}

QVariant ViewModelListModel::data(const QModelIndex& index, int role) const {
  return role == Qt::UserRole ? QVariant::fromValue(Get(index.row())) : QVariant();
}

QHash<int, QByteArray> ViewModelListModel::roleNames() const { return {{Qt::UserRole, "modelData"}}; }

void ViewModelListModel::insertAt(int index, Row row) {
  Q_ASSERT(row && index >= 0 && index <= Count());
  beginInsertRows({}, index, index);
  _rows.insert(_rows.begin() + index, std::move(row));
  endInsertRows();
  Q_EMIT countChanged();
}

void ViewModelListModel::removeAt(int index) {
  Q_ASSERT(Get(index));
  beginRemoveRows({}, index, index);
  releaseAfterFrame(std::move(_rows[index]));
  _rows.erase(_rows.begin() + index);
  endRemoveRows();
  Q_EMIT countChanged();
}

void ViewModelListModel::replaceAll(std::vector<Row> rows) {
  beginResetModel();
  _rows.swap(rows);
  if (!rows.empty()) releaseAfterFrame(std::make_shared<std::vector<Row>>(std::move(rows)));
  endResetModel();
  Q_EMIT countChanged();
}

void ViewModelListModel::replaceAll(int count, std::function<Row(int)> make) {
  _make = std::move(make);
  replaceAll(std::vector<Row>(count));
}

}  // namespace Ivra::Framework::UI
