// The Showroom's board can be shared on the web, and the links show what has arrived.
#include <cstdio>

#include "Support/Demo.h"
#include "Support/ShareService.h"

using namespace Ivra;
using namespace Ivra::Testing;

int main(int argc, char** argv) {
  Demo demo(argc, argv);
  ShareService service;
  // The folder holds the board that the program opens, so it must outlast Run.
  const TempFolder files;
  const QString board = (files / "Showroom.kova").ToString();
  // The program gets a copy, so that changes to the board don't reach the sample.
  QFile::copy(Demo::applicationDirPath() + "/../../samples/Showroom.kova", board);
  std::printf(
      "Share the board with \"Web link\". Its link opens in your browser.\n\n"
      "With --mail the service mails the link, and you fill in the message.\n\n");
  std::fflush(stdout);

  JsonObject settings = service.Settings();
  JsonObject share{{"IsPasswordProtected", true}};
  // A password is asked for either way. The option adds the mail mode and a form of two fields, of
  // which only "Company" is marked optional.
  if (demo.arguments().contains("--mail")) {
    const JsonArray fields{JsonObject{{"Label", "Your name"}, {"Id", "name"}},
                           JsonObject{{"Label", "Company"}, {"Id", "company"}, {"Optional", true}}};
    share.Merge({{"ResultMode", "Email"}, {"Signature", JsonObject{{"Fields", fields}}}});
  }
  settings.Set("webVisualizer", share);
  return demo.Run(settings, {board});
}
