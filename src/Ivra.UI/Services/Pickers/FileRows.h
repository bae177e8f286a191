#pragma once
#include <QtQml/qqmlregistration.h>
#include <QAbstractListModel>
#include <QSet>
#include <vector>

#include "Ivra.Framework/Storage/Disk/Disk.h"

namespace Ivra::UI {

/// What a folder holds, as plain values: ten thousand files cost no more than fifty until they are looked at.
class FileRows : public QAbstractListModel {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The file browser owns it.")

 public:
  void Show(std::vector<Framework::Disk::Entry> entries);
  const Framework::Disk::Entry* At(int index) const;

  /// The chosen files, from the top.
  std::vector<FilePath> Chosen() const;
  void Toggle(int index, bool allowsMany);

  int rowCount(const QModelIndex& parent = {}) const override;
  QVariant data(const QModelIndex& index, int role) const override;
  QHash<int, QByteArray> roleNames() const override;

 private:
  std::vector<Framework::Disk::Entry> _entries;
  QSet<int> _chosen;
};

}  // namespace Ivra::UI
