#pragma once
#include "Ivra.Platform/MailComposer.h"
#include "Ivra.Sdk/Export/IExportContext.h"

// The ways in which finished files reach the desktop. What that refuses fails, with words for the user.
namespace Ivra::UI::Export {

using Files = std::vector<FilePath>;

/// One file under a name that the user picks; several into a folder, where they replace nothing. Where that has no
/// room, the user may pick another place for the rest.
Task<> SaveAsync(Files files, std::shared_ptr<IExportContext> context);
/// Each with its application, which cannot write into it; never a program.
Task<> OpenAsync(Files files);
/// Whether there is an email program that may be used. On a shared computer, it would keep what is sent for the next
/// one to come.
bool CanMail();
Task<> MailAsync(Platform::MailDraft draft);
Task<> CopyToClipboardAsync(Files files);
void CopyToClipboard(const QUrl& link);

}  // namespace Ivra::UI::Export
