#pragma once
#include "Ivra.DynamicsCrmPlugin/Service/DynamicsCrmHelper.h"
#include "Ivra.Framework/Core/Async/TaskSource.h"
#include "Ivra.Framework/UI/ViewModels/ViewModelBase.h"
#include "Ivra.Sdk/Export/IExportContext.h"

namespace Ivra::DynamicsCrmPlugin {

/// One export: how far it has come, and then how it has ended.
class DynamicsCrmExportViewModel final : public Ivra::Framework::UI::ViewModelBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("The export makes it.")
  Q_PROPERTY(Ivra::Framework::Theme theme READ Theme CONSTANT)
  IVRA_READONLY_PROPERTY(bool, IsLoading, isLoading, true)
  IVRA_READONLY_PROPERTY(QString, UIMessage, uiMessage)
  /// The file that is being prepared, or why the export has failed.
  IVRA_READONLY_PROPERTY(QString, Details, details)
  /// Whether leaving the page ends a running export.
  IVRA_PROPERTY(bool, StopsWhenLeft, stopsWhenLeft, true)
  /// A glyph that says how the export has ended.
  IVRA_READONLY_PROPERTY(QString, FontIcon, fontIcon)
  Q_PROPERTY(QString hyperlinkName READ HyperlinkName CONSTANT)
  /// The opportunity's page in the CRM. Empty until the export has succeeded.
  IVRA_READONLY_PROPERTY(QUrl, OpportunityUri, opportunityUri)
  IVRA_COMMAND(OpenOpportunityCommand, openOpportunityCommand)

 public:
  explicit DynamicsCrmExportViewModel(std::shared_ptr<IExportContext> context) : _context(std::move(context)) {}

  /// Shows its page, runs the export, and ends when the user has seen how that went.
  Task<> ShowAsync();
  /// The user has seen the result.
  void Confirm() const { _confirmed.SetResult(); }

  DynamicsCrmServiceResultsType Results() const { return _results; }
  Framework::Theme Theme() const;
  static QString HyperlinkName();

 private:
  Task<ContactUpdateResult> exportInstancesAsync();
  Task<std::vector<FilePath>> prepareFilesAsync(UIProgress progress);
  void showResult(const ContactUpdateResult& result);

  const std::shared_ptr<IExportContext> _context;
  DynamicsCrmServiceResultsType _results = DynamicsCrmServiceResultsType::None;
  const TaskSource<> _confirmed;
};

}  // namespace Ivra::DynamicsCrmPlugin
