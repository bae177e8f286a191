// An organization with a folder (samples/Showroom unless told) in three places, and the program, which finds them.
#include <cstdio>

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Support/Cloud/CrmServer.h"
#include "Support/Cloud/Mailbox.h"
#include "Support/Demo.h"

using namespace Ivra;
using namespace Ivra::Testing;

int main(int argc, char** argv) {
  Demo demo(argc, argv);
  // Argument 0 is the program's own path, so value(1) is the first word after it. The default
  // starts from the executable's folder and doesn't depend on where the demo was called.
  const QString folder = demo.arguments().value(1, Demo::applicationDirPath() + "/../../samples/Showroom");
  const FilePath path(QDir(folder).absolutePath());
  if (!QDir(path.ToString()).exists()) {
    std::fprintf(stderr, "There is no folder \"%s\".\n", qPrintable(folder));
    return EXIT_FAILURE;
  }
  Tenant contoso;
  GraphServer& cloud = contoso.Cloud;
  // Where the program looks for universes.
  const auto show = [&](const QString& parent) {
    // Read from the inside out: "Kovalis" in the parent, a folder with the sample's name in that,
    // then the files. For the drive's root this gives root/Kovalis/Showroom.
    cloud.AddTree(path, cloud.AddFolder(path.Name(), cloud.AddFolder("Kovalis", parent)));
  };
  show("root");
  GraphServer::Site& team = cloud.AddSite("Sales", "sales-group");
  const QString channel = cloud.AddFolder("General", team.Libraries[0].RootId);
  // The channel is made like any other folder in the team's first library. This flag is what sets
  // it apart.
  cloud.At(channel).IsCreatedByTeams = true;
  show(channel);
  const GraphServer::Library library = cloud.AddLibrary(team, "Shows");
  show(library.RootId);

  // The user has added the channel on another computer, and an administrator has named the library.
  const JsonObject source{{"RelativeId", "*|TeamsChannel|" + team.Libraries[0].DriveId + '|' + channel},
                          {"Name", "General"},
                          {"Category", "Sales"}};
  // This source lies in the cloud, in a file under "Apps", while the library below goes into the
  // local settings.
  cloud.AddFile("onedrive_settings.json", PrintJson(JsonObject{{"Sources", JsonArray{source}}}),
                cloud.AddFolder("Apps"));
  // Unlike the channel, the library is named by its site's address and its own name, not by ids.
  const JsonObject listed{{"RelativeId", "DocumentLibrary|" + team.Address.toString() + '|' + library.Name},
                          {"ConnectionInfo", "BasicDigestCredentials:ada:pass"},
                          {"Name", library.Name},
                          {"Category", "Sales"}};
  // Run turns the tutorial off by default and merges these settings over that, so it has to be
  // enabled here explicitly.
  JsonObject settings{{"sharepoint", JsonObject{{"sources", JsonArray{listed}}}},
                      {"kova", JsonObject{{"tutorial", JsonObject{{"disable", false}}}}}};
  settings.Merge(contoso.Settings());
  Mailbox mailbox(contoso);
  mailbox.AddMeeting("Spring programme", {"ada@example.org", "bo@example.org"});
  settings.Merge(mailbox.Settings());
  CrmDirectory crms(contoso);
  // Taken before an organization is added, so these settings don't contain the ones below.
  settings.Merge(crms.Settings());
  crms.Add("Contoso Sales")
      .Add("lead", {{"fullname", "Grace Hopper"},
                    {"firstname", "Grace"},
                    {"lastname", "Hopper"},
                    {"companyname", "Harbour Tours"},
                    {"emailaddress1", "grace@example.org"},
                    {"address1_city", "Brisa"}});
  // This second organization gets no records, so a customer can be found in the first only.
  crms.Add("Contoso Service");

  // The four values are the sample's name, the server's address twice (to show, and within the
  // curl example), and the proxy's address. The single quotes around the example keep a shell from
  // replacing "$expand".
  std::printf(
      "%s is Ada's drive \"d1\", the channel \"General\" and the library \"Shows\" of\n\n"
      "    %s\n\n"
      "Connect to the cloud in the program's first steps: your browser opens, and Ada is signed in.\n"
      "She is in a meeting with Bo, to whom \"Outlook\" in the share dialog drafts a mail.\n"
      "The customer search in the Showroom's folder \"Meet\" finds Grace Hopper in the CRM \"Contoso Sales\".\n\n"
      "Other requests need the header \"Authorization: Bearer t\". For example:\n\n"
      "    curl -H 'Authorization: Bearer t' '%s/drives/d1/root?$expand=children'\n\n"
      "A program with a fixed address reaches it as the service itself through this proxy, if it takes any "
      "certificate:\n\n"
      "    HTTPS_PROXY=%s\n\n",
      qPrintable(path.Name()), qPrintable(cloud.Address()), qPrintable(cloud.Address()),
      qPrintable(cloud.ProxyAddress()));
  // Output to a pipe is buffered, and Run doesn't return until the program ends. Without the flush
  // the instructions could appear only then.
  std::fflush(stdout);
  return demo.Run(settings);
}
