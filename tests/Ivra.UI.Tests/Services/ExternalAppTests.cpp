#include <QLocalSocket>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Ivra.UI/Services/ExternalAppService.h"
#include "Support/LogRecorder.h"
#include "Support/TempFolder.h"
#include "Support/Waiting.h"

namespace Ivra::Testing {
namespace {

struct Echo final : Sdk::IExternalServiceExtension {
  Task<QString> HandleRequestAsync(QString request) override {
    co_await Yield();
    co_return request;
  }
};

/// The helper only tells what it was given; the test speaks in its place.
class HelperChannel : public testing::Test {
 protected:
  HelperChannel() {
    _folder.Write("helper",
                  "#!/bin/sh\necho \"$1 $KOVA_HELPER_SOCKET $KOVA_HELPER_TOKEN\" >$0.part; mv $0.part $0.said");
    QFile::setPermissions((_folder / "helper").ToString(), QFile::ReadOwner | QFile::ExeOwner);
    WaitFor(_service.LaunchAsync("MAPI"));
    WaitUntil([&] { return _folder.Has("helper.said"); });
    _given = _folder.Read("helper.said").trimmed().split(' ');
  }

  /// The answers that come before the service hangs up.
  QByteArrayList converse(const QByteArrayList& lines) {
    QLocalSocket socket;
    socket.connectToServer(QString::fromUtf8(_given[1]));
    socket.write(lines.join('\n') + '\n');
    QByteArrayList answers;
    WaitUntil([&] {
      while (socket.canReadLine()) answers << socket.readLine().trimmed();
      return answers.size() == lines.size() || socket.state() == QLocalSocket::UnconnectedState;
    });
    return answers;
  }

  LogRecorder _log;
  TempFolder _folder;
  UI::ExternalAppService _service{_folder / "helper"};
  QByteArrayList _given;
};

TEST_F(HelperChannel, RoutesEachRequestByItsFirstKeyAndAnswersInOrder) {
  const auto answering = [](QString text) { return [text](QString) { return TaskFromResult(text); }; };
  _service.RegisterExtension("mapi", std::make_shared<Echo>());
  EXPECT_THROW(_service.RegisterExtension("mapi", nullptr), ArgumentException);
  _service.RegisterRequestHandler("kova.a", answering("old"));
  _service.RegisterRequestHandler("kova.a", answering("new"));
  _service.RegisterRequestHandler("bare", answering("never"));
  _service.RegisterRequestHandler("kova.bad", [](QString) -> Task<QString> { throw Exception("No."); });

  const std::pair<QByteArray, QByteArray> cases[] = {
      {_given[2], "{}"},
      {R"({"mapi": "getMail", "kova.a": ""})", R"({"mapi":"getMail"})"},
      {R"({"mapi": 7})", R"({"mapi":null})"},
      {R"({"kova.a": ""})", R"({"kova.a":"new"})"},
      {R"({"bare": ""})", R"({"error":"No handler for key \"bare\""})"},
      {"rubbish", R"({"error":"No handler for key \"\""})"},
      {R"({"kova.bad": ""})", R"({"error":"Failed to handle request","exception":"No."})"},
  };
  QByteArrayList requests, answers;
  for (const auto& [request, answer] : cases) requests << request, answers << answer;
  EXPECT_EQ(_given[0], "MAPI");
  EXPECT_EQ(converse(requests), answers);
}

TEST_F(HelperChannel, AdmitsOnlyItsUserWithATokenThatWasNeverUsed) {
  EXPECT_FALSE(QFile::permissions(QString::fromUtf8(_given[1])) & (QFile::WriteGroup | QFile::WriteOther));
  EXPECT_EQ(converse({"guess", "{}"}).size(), 0);
  EXPECT_EQ(converse({_given[2], "{}"}).size(), 2);
  EXPECT_EQ(converse({_given[2], "{}"}).size(), 0);
  EXPECT_THROW(WaitFor(UI::ExternalAppService(_folder / "none").LaunchAsync("MAPI")), NotSupportedException);
}

}  // namespace
}  // namespace Ivra::Testing
