#pragma once
#include <QObject>
#include <memory>

#include "Ivra.Framework/Core/Async/Task.h"
#include "Ivra.Framework/Storage/Streams/ByteStream.h"

// Files that the user gives to a page, or gets from it. Both speak with the engine's own requests, whose types only the
// engine's library knows. Qt's engine forgets a request that only C++ still holds: `KeepRequest` keeps it.
namespace Ivra::BasePlugin {

std::shared_ptr<QObject> KeepRequest(QObject* request);

/// Answers an `<input type=file>` with what the user chooses.
Task<> ChooseFilesAsync(std::shared_ptr<QObject> request);

/// The name under which a download can come onto the board. Nothing for a kind that no item shows.
std::optional<QString> NameOnBoard(const QObject& download);
/// All of it. Has to be called before the engine's signal returns, which otherwise refuses the download.
Task<std::shared_ptr<ByteStream>> DownloadAsync(std::shared_ptr<QObject> download, std::stop_token token);
/// Whether the server has sent a page of its own in place of a file: it wants a sign-in, or has no such file.
Task<bool> IsPageAsync(std::shared_ptr<QObject> download, std::shared_ptr<ByteStream> content);

}  // namespace Ivra::BasePlugin
