/*
 * Builds a ViewHost from QML text, points it at views written to a temporary folder, and looks at
 * the view it made or at the failure it tells. The engine is declared before the component and the
 * host or page, so it outlives both when the locals end in reverse order.
 */
#include "Ivra.Framework/UI/ViewHost.h"

#include <gtest/gtest.h>
#include <QQmlComponent>
#include <QQmlEngine>

#include "Support/LogRecorder.h"
#include "Support/TempFolder.h"

namespace Ivra::Testing {
namespace {

TEST(ViewHost, ShowsAViewByItsAddressOrSaysWhyNot) {
  const TempFolder folder;
  // A required property must be set while the view is created, so this one loads only if
  // initialProperties arrive in time.
  const FilePath view = folder.Write("Greeting.qml", "import QtQuick\nItem { required property string greeting }");
  QQmlEngine engine;
  engine.addImportPath("qrc:/");
  QQmlComponent component(&engine);
  component.setData("import Ivra.Framework.UI\nViewHost { width: 80; initialProperties: ({greeting: 'hello'}) }", {});
  const std::unique_ptr<Framework::UI::ViewHost> host(qobject_cast<Framework::UI::ViewHost*>(component.create()));
  ASSERT_TRUE(host) << component.errorString();

  host->SetAddress(view.ToUrl().toString());
  ASSERT_TRUE(host->View());
  EXPECT_EQ(host->View()->property("greeting"), "hello");
  // The view sets no width of its own; 80 is that of its host.
  EXPECT_EQ(host->View()->width(), 80);

  const LogRecorder log;
  host->SetAddress("qrc:/Missing.qml");
  EXPECT_FALSE(host->View());
  // The text must not be empty either, since finding an empty text in a log would prove nothing.
  EXPECT_TRUE(log.Contains(host->Failure()) && !host->Failure().isEmpty());
}

TEST(ViewHost, EndsItsViewWholeWhereAllAroundItEnds) {
  const TempFolder folder;
  const FilePath view = folder.Write("Patches.qml", R"(
      import QtQuick
      Item {
          QtObject { id: look; property color ink: "red" }
          Item { Repeater { model: 2; Rectangle { property QtObject colors: look; color: colors.ink } } }
      })");
  QQmlEngine engine;
  engine.addImportPath("qrc:/");
  QQmlComponent component(&engine);
  component.setData("import QtQuick\nimport Ivra.Framework.UI\nItem { ViewHost { address: '" +
                        view.ToUrl().toString().toUtf8() + "' } }",
                    {});
  const std::unique_ptr<QObject> page(component.create());
  ASSERT_TRUE(page) << component.errorString();
  // The patches go last. A warning that they miss their colours fails this test.
}

}  // namespace
}  // namespace Ivra::Testing
