#include "Ivra.Framework/UI/ViewHost.h"

#include <gtest/gtest.h>
#include <QQmlComponent>
#include <QQmlEngine>

#include "Support/LogRecorder.h"

namespace Ivra::Testing {
namespace {

TEST(ViewHost, ShowsAViewByItsAddressOrSaysWhyNot) {
  QFile file(QDir::home().filePath("Greeting.qml"));
  ASSERT_TRUE(file.open(QIODevice::WriteOnly));
  file.write("import QtQuick\nItem { required property string greeting }");
  file.close();
  QQmlEngine engine;
  engine.addImportPath("qrc:/");
  QQmlComponent component(&engine);
  component.setData("import Ivra.Framework.UI\nViewHost { width: 80; initialProperties: ({greeting: 'hello'}) }", {});
  const std::unique_ptr<Framework::UI::ViewHost> host(qobject_cast<Framework::UI::ViewHost*>(component.create()));
  ASSERT_TRUE(host) << component.errorString();

  host->SetAddress(QUrl::fromLocalFile(file.fileName()).toString());
  ASSERT_TRUE(host->View());
  EXPECT_EQ(host->View()->property("greeting"), "hello");
  EXPECT_EQ(host->View()->width(), 80);

  const LogRecorder log;
  host->SetAddress("qrc:/Missing.qml");
  EXPECT_FALSE(host->View());
  EXPECT_TRUE(log.Contains(host->Failure()) && !host->Failure().isEmpty());
}

}  // namespace
}  // namespace Ivra::Testing
