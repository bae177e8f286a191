#pragma once
#include <QString>

namespace Ivra::UI::Editor {

/// The same icon, or that of folders where the text is no icon at all: universes and templates may say anything.
QString ValidIcon(const QString& glyphOrPath);

}  // namespace Ivra::UI::Editor
