#include "Support/HttpServer.h"

#include <gmock/gmock.h>
#include <QBuffer>

#include "Support/Waiting.h"

// The stand-ins of all services rest on this server.
namespace Ivra::Framework {
namespace {

using namespace Testing;

/// One connection, on which requests are written and answers read as bare text.
struct Client {
  explicit Client(const HttpServer& server) {
    Socket.connectToHost(QHostAddress::LocalHost, static_cast<quint16>(server.Address("/").port()));
    WaitUntil([&] { return Socket.state() == QTcpSocket::ConnectedState; });
  }

  /// What arrives, up to and including `end`.
  QByteArray ReadUntil(const QByteArray& end) {
    WaitUntil([&] {
      Received += Socket.readAll();
      return Received.contains(end);
    });
    const qsizetype size = Received.indexOf(end) + end.size();
    const QByteArray read = Received.left(size);
    Received.remove(0, size);
    return read;
  }

  QTcpSocket Socket;
  QByteArray Received;
};

TEST(HttpServer, ServesTheLongestPrefixThatFits) {
  HttpServer server;
  const auto echo = [](const QByteArray& name) {
    return [name](const HttpRequest& request) {
      return HttpResponse{.Body = '<' + name + ' ' + request.Url.path().toUtf8() + '>'};
    };
  };
  EXPECT_EQ(server.Route("/tiles/*", echo("tiles")), server.Address("/tiles/"));
  server.Route("/tiles/town/*", echo("town"));
  server.Route("/tiles/town/key", echo("key"));

  Client client(server);
  for (const auto& [path, answer] : {std::pair("/tiles/3/1/2.png", "<tiles /tiles/3/1/2.png>"),
                                     {"/tiles/", "<tiles /tiles/>"},
                                     {"/tiles/town/1", "<town /tiles/town/1>"},
                                     {"/tiles/town/key", "<key /tiles/town/key>"},
                                     {"/tilesets", "Not found"}}) {
    client.Socket.write("GET " + QByteArray(path) + " HTTP/1.1\r\n\r\n");
    EXPECT_THAT(client.ReadUntil(answer).toStdString(), testing::HasSubstr("\r\n\r\n" + std::string(answer)));
  }
}

TEST(HttpServer, StreamsLargeBodiesAndAnswersInOrder) {
  constexpr qint64 size = 3'000'000;
  HttpServer server;
  server.RouteUpload("/film", [](const HttpRequest&) {
    const auto received = std::make_shared<std::pair<qint64, qsizetype>>();
    return HttpUpload{.Receive =
                          [received](const QByteArray& piece) {
                            received->first += piece.size();
                            received->second = std::max(received->second, piece.size());
                          },
                      .Answer = [received]() -> HttpResponse {
                        return {.Body = QByteArray::number(received->first) +
                                        (received->second < size / 2 ? " in pieces" : " at once")};
                      }};
  });
  server.Route("/film/stream", [](const HttpRequest&) {
    const auto film = std::make_shared<QBuffer>();
    film->setData(QByteArray(size, 'f') + "credits");
    film->open(QIODevice::ReadOnly);
    film->seek(10);
    return HttpResponse{.Status = 206, .Content = film};
  });

  Client client(server);
  client.Socket.write("PUT /film HTTP/1.1\r\nExpect: 100-continue\r\nContent-Length: " + QByteArray::number(size) +
                      "\r\n\r\n");
  client.ReadUntil("100 Continue\r\n\r\n");
  client.Socket.write(QByteArray(size, 'f') + "GET /film/stream HTTP/1.1\r\n\r\nGET /gone HTTP/1.1\r\n\r\n");

  client.ReadUntil("3000000 in pieces");
  client.ReadUntil("\r\n\r\n");
  EXPECT_EQ(client.ReadUntil("credits").size(), size - 10 + 7);
  EXPECT_TRUE(client.ReadUntil("\r\n").contains("404"));
  EXPECT_TRUE(server.Requests().at(0).Body.isEmpty());
}

TEST(HttpServer, HandsTheSocketOverWithTheWholeRequest) {
  HttpServer server;
  QTcpSocket* taken = nullptr;
  server.RouteSocket("/live", [&](const HttpRequest& request, QTcpSocket* socket) {
    EXPECT_EQ(request.Headers["upgrade"], "stream");
    taken = socket;
  });
  Client client(server);
  client.Socket.write("GET /live HTTP/1.1\r\nUpgrade: stream\r\n\r\nmore");
  WaitUntil([&] { return taken != nullptr; });

  const std::unique_ptr<QTcpSocket> socket(taken);
  EXPECT_EQ(socket->readAll(), "GET /live HTTP/1.1\r\nUpgrade: stream\r\n\r\nmore");
  socket->write("for ever");
  client.ReadUntil("for ever");
}

}  // namespace
}  // namespace Ivra::Framework
