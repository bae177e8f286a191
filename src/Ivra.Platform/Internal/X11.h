#pragma once
#include <xcb/xcb.h>
#include <QByteArray>
#include <cstdlib>
#include <memory>

namespace Ivra::Platform::Internal {

template <class T>
using XReply = std::unique_ptr<T, decltype([](T* reply) { std::free(reply); })>;

/// The program's own; null on a desktop without X11.
xcb_connection_t* X11Connection();
xcb_window_t RootWindow(xcb_connection_t* x);
/// Never shown. It stands for something that other programs may watch, as every window goes with its program.
xcb_window_t CreateUnseenWindow(xcb_connection_t* x);
/// XCB_ATOM_NONE where the server does not answer.
xcb_atom_t XAtom(xcb_connection_t* x, const char* name);
/// Empty where the window has none of that name.
QByteArray XProperty(xcb_connection_t* x, xcb_window_t window, const char* name);

}  // namespace Ivra::Platform::Internal
