#pragma once
#include <QNetworkAccessManager>

namespace Ivra::Framework {

/// The one HTTP client of the process, on the home thread. It follows redirects (never from https to http),
/// unpacks compressed answers, caches nothing and never asks the user.
class HttpClientService {
 public:
  QNetworkAccessManager& Client() { return _client; }

 private:
  QNetworkAccessManager _client;
};

}  // namespace Ivra::Framework
