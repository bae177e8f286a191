#pragma once
#include "Ivra.Framework/Core/Logger.h"

/// On a shared computer the next user can read the log, so that it may name nobody's content.
namespace Ivra::Framework::DiscreetLog {

/// While it is on, a line tells only its source and the kind of its failure, unless it comes from `Write`.
void Switch(bool isOn);

/// The source's line. Where the log is discreet, it says what is `harmless`.
void Write(const char* source, LogEntryLevel level, const QString& text, const QString& harmless);
/// The same for a text that never names content.
inline void Write(const char* source, LogEntryLevel level, const QString& text) { Write(source, level, text, text); }

}  // namespace Ivra::Framework::DiscreetLog

namespace Ivra {
namespace DiscreetLog = Framework::DiscreetLog;
}
