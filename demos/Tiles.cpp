// The sample "Harbour homes" has its street map.
#include <QBuffer>
#include <QDir>
#include <QImage>
#include <cstdio>

#include "Support/Demo.h"
#include "Support/HttpServer.h"

using namespace Ivra;
using namespace Ivra::Testing;

namespace {

// One plain tile of 256 by 256 pixels, encoded as a PNG in memory. Saving opens the buffer by
// itself.
QByteArray sea() {
  QImage tile(256, 256, QImage::Format_RGB32);
  tile.fill(0xB9DBE8);
  QBuffer png;
  tile.save(&png, "PNG");
  return png.data();
}

/// There is nothing but sea around the town.
HttpResponse answer(const QDir& tiles, const HttpRequest& request) {
  // Cuts the extension and keeps the last three parts: "/tiles/15/17/11.png" becomes 15, 17 and
  // 11, and so the file "15-17-11.png".
  const QStringList parts = request.Url.path().section('.', 0, -2).split('/').last(3);
  QFile tile(tiles.filePath(parts.join('-') + ".png"));
  // A tile without a file is no error, and its place is filled with sea. Clients may keep either
  // kind for a minute.
  return {.Body = tile.open(QFile::ReadOnly) ? tile.readAll() : sea(),
          .Headers = {{"Content-Type", "image/png"}, {"Cache-Control", "max-age=60"}}};
}

}  // namespace

int main(int argc, char** argv) {
  Demo demo(argc, argv);
  const QDir samples(Demo::applicationDirPath() + "/../../samples");
  HttpServer server;
  // The handler refers to the samples folder above, which has to live as long as the server
  // answers.
  const QUrl tiles =
      server.Route("/tiles/*", [&](const HttpRequest& request) { return answer(samples.filePath("_tiles"), request); });
  std::printf("Open the universe \"Harbour homes\", and in it \"Find a home\".\n\n");
  std::fflush(stdout);
  return demo.Run({{"kova", JsonObject{{"map", JsonObject{{"tiles", tiles.toString() + "{z}/{x}/{y}.png"},
                                                          {"attribution", "© The surveyors of Saltmere"},
                                                          {"maxZoom", 15}}}}}});
}
