#pragma once

namespace Ivra::UI::Setup {

/// OpenGL's driver maps an index of its shaders into memory, of which the disk holds only what has been written. Where
/// that is full, the next shader would end the program. This gives the index its room, or lets the driver do without.
/// Before OpenGL is loaded.
void SecureShaderCache();

}  // namespace Ivra::UI::Setup
