#include <gtest/gtest.h>

#include "Ivra.Framework/Core/Web/WebAddress.h"

using namespace Ivra;

TEST(WebAddress, IsOneOfASiteOnly) {
  for (const char* address : {"http://a", "https://a.example:8443/b?c#d"})
    EXPECT_TRUE(IsWebAddress(QUrl(address))) << address;
  for (const char* other :
       {"", "a.example", "https:", "https:///b", "file:///a", "ftp://a", "javascript:alert(1)", "http://a b"})
    EXPECT_FALSE(IsWebAddress(QUrl(other))) << other;
}

TEST(WebAddress, HasAnOriginOfSchemeHostAndPort) {
  const QUrl site("https://a.example/b");
  EXPECT_TRUE(HaveSameOrigin(site, QUrl("https://A.example:443/c?d")));
  for (const char* other : {"http://a.example/b", "https://b.a.example/b", "https://a.example:8443/b"})
    EXPECT_FALSE(HaveSameOrigin(site, QUrl(other))) << other;
}
