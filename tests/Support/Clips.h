#pragma once
#include <QByteArray>
#include <QColor>
#include <QString>

// Real compressed files, made by ffmpeg. The same request is served from memory the second time.
namespace Ivra::Testing {

/// `arguments` are all but the output, divided by spaces; its format follows from the extension.
QByteArray MakeClip(const QString& extension, const QString& arguments);

/// Three seconds of 160 × 90 with sound: red, green and blue for a second each. `options` concern the output.
QByteArray TrafficLight(const QString& extension = "mp4", const QString& options = {});

/// A second of H.264 whose left half is red and whose right half is blue, tagged to be turned a quarter clockwise.
QByteArray PhoneClip();

/// Two seconds of a tone, with a green cover of 128 × 64 or without one.
QByteArray Song(const QString& extension, bool withCover);

/// "red", "green" or "blue", whatever compression did to it; else the colour's code.
std::string ColorName(QColor color);

}  // namespace Ivra::Testing
