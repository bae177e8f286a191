#pragma once

namespace Ivra::Platform {

/// Lets several people touch and write at once on X11. That server also merges all devices into one pointer, and Qt
/// reads only this one: there a second pen, or a finger beside a pen, is lost. From now on each pen and each finger is
/// a pointer of its own. Once for the program, before it opens a window; on other window systems it does nothing.
void SeparateX11Pointers();

}  // namespace Ivra::Platform
