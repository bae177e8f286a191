#pragma once
#include "Ivra.Framework/Core/Logger.h"

/// On a shared computer the next user can read the log, so that it may name nobody's content.
namespace Ivra::Framework::DiscreetLog {

/// While it is on, only `Write` gives lines a text. Of others there are warnings and worse, which tell their source and
/// the kind of their failure.
void Switch(bool isOn);

/// The source's line. Where the log is discreet, it says what is `harmless`.
void Write(const char* source, LogEntryLevel level, const QString& text, const QString& harmless);
/// The same for a text that never names content.
inline void Write(const char* source, LogEntryLevel level, const QString& text) { Write(source, level, text, text); }

}  // namespace Ivra::Framework::DiscreetLog

namespace Ivra {
namespace DiscreetLog = Framework::DiscreetLog;
}
