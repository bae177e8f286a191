#pragma once
#include "Ivra.Framework/UI/ViewModels/DialogViewModelBase.h"
#include "Ivra.Sdk/Export/IExportContext.h"

namespace Ivra::UI {

enum class ShareWay { Mail, Copy, Save, Open };

/// Stands for the share window that this desktop lacks: asks by which way something shall leave.
class ShareSheet : public Ivra::Framework::UI::DialogViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("An export makes it.")
  IVRA_READONLY_PROPERTY(QString, Title, title)
  /// Each with its `icon`, `name` and `details`.
  IVRA_READONLY_PROPERTY(QVariantList, Ways, ways)

 public:
  /// Offers what the settings allow: as a page of the export, or else as a dialog. Nothing where the user leaves.
  static Task<std::optional<ShareWay>> AskForFilesAsync(QString title, std::shared_ptr<IExportContext> context);
  /// Asks, and then mails or copies it.
  static Task<> ShareLinkAsync(QString title, QString description, QUrl link);

  ShareSheet(const QString& title, std::vector<ShareWay> ways);

  Q_INVOKABLE void Choose(int index);

 private:
  std::vector<ShareWay> _offered;
  std::optional<ShareWay> _chosen;
};

}  // namespace Ivra::UI
