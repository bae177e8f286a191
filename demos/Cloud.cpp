// Serves a folder (samples/Showroom unless told) as a drive of Microsoft Graph, and says how to reach it.
#include <cstdio>

#include "Support/Cloud/GraphServer.h"
#include "Support/Demo.h"

using namespace Ivra;
using namespace Ivra::Testing;

int main(int argc, char** argv) {
  const Demo demo(argc, argv);
  const QString folder = demo.arguments().value(1, Demo::applicationDirPath() + "/../../samples/Showroom");
  const FilePath path(QDir(folder).absolutePath());
  if (!QDir(path.ToString()).exists()) {
    std::fprintf(stderr, "There is no folder \"%s\".\n", qPrintable(folder));
    return EXIT_FAILURE;
  }
  GraphServer server;
  // Where the program looks for universes.
  server.AddTree(path, server.AddFolder(path.Name(), server.AddFolder("Kovalis")));
  std::printf(
      "%s is the drive \"d1\" of\n\n"
      "    %s\n\n"
      "Requests need the header \"Authorization: Bearer t\". For example:\n\n"
      "    curl -H 'Authorization: Bearer t' '%s/drives/d1/root?$expand=children'\n\n"
      "A program with a fixed address reaches it as the service itself through this proxy, if it takes any "
      "certificate:\n\n"
      "    HTTPS_PROXY=%s\n\n"
      "Ctrl+C ends it.\n",
      qPrintable(path.Name()), qPrintable(server.Address()), qPrintable(server.Address()),
      qPrintable(server.ProxyAddress()));
  std::fflush(stdout);
  return QCoreApplication::exec();
}
