#pragma once
#include <QObject>
#include <memory>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Sdk/Project/IWorkspaceItemInstance.h"

// Files that the user gives to a page, or gets from it. Both speak with the engine's own requests, whose types only the
// engine's library knows. Qt's engine forgets a request that only C++ still holds: `KeepRequest` keeps it.
namespace Ivra::BasePlugin {

std::shared_ptr<QObject> KeepRequest(QObject* request);

/// Answers an `<input type=file>` with what the user chooses.
Task<> ChooseFilesAsync(std::shared_ptr<QObject> request);

/// The name under which a download can come onto the board. Nothing for a kind that no item shows.
std::optional<QString> NameOnBoard(const QObject& download);
/// Has to be called before the engine's signal returns, which otherwise refuses the download.
Task<> ReceiveFileAsync(std::shared_ptr<QObject> download, QString name, ItemInstanceShowSource from,
                        std::stop_token token);

}  // namespace Ivra::BasePlugin
