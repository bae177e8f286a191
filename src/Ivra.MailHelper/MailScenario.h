#pragma once
#include "Ivra.Platform/DesktopNotifications.h"
#include "Ivra.Platform/MailComposer.h"

namespace Ivra::MailHelper {

/// Asks the program that has started this one for a mail, and opens it as a draft. The user hears of a failure, and the
/// program doesn't. Gives the exit code.
int RunMailScenario(Platform::MailComposer& mails, Platform::IDesktopNotifications& notifications);

}  // namespace Ivra::MailHelper
