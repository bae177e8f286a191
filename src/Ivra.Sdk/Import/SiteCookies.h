#pragma once
#include <QNetworkCookie>
#include <memory>

namespace Ivra::Sdk {

/// A browser's cookies for all sites, as they are at any time: by them its user is signed in. Null for none.
using SiteCookies = std::shared_ptr<const QList<QNetworkCookie>>;

}  // namespace Ivra::Sdk
