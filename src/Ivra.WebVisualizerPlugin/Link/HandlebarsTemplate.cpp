#include "Ivra.WebVisualizerPlugin/Link/HandlebarsTemplate.h"

#include <QJSEngine>
#include <QLoggingCategory>

#include "Ivra.Framework/Core/Json/JsonText.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::WebVisualizerPlugin {
namespace {

QLoggingCategory::CategoryFilter otherCategories = nullptr;

/// The library is minified, and the engine has something to say about each of its variables.
void silenceCompiler(QLoggingCategory* category) {
  if (otherCategories) otherCategories(category);
  if (category->categoryName() == QByteArrayView("qt.qml.compiler")) category->setEnabled(QtWarningMsg, false);
}

[[noreturn]] void fail(const QJSValue& why) {
  throw Exception(Res::Format("ExportTarget.WebShare.TemplateError", why.property("message").toString()));
}

QJSValue evaluate(QJSEngine& engine, const QString& program) {
  const QJSValue result = engine.evaluate(program);
  if (result.isError()) fail(result);
  return result;
}

}  // namespace

Task<QString> RenderHandlebarsAsync(QString source, JsonObject values) {
  if (!otherCategories) otherCategories = QLoggingCategory::installFilter(silenceCompiler);
  return RunInBackground([source, values] {
    QJSEngine engine;
    // The library asks these where it is. As a module it would look for a file system.
    evaluate(engine, "var module, exports, global = this, window = this;");
    evaluate(engine, Res::GetTextResource(":/Ivra/WebVisualizerPlugin/Mail/handlebars.js"));
    const QJSValue render = evaluate(engine, "(source, values) => Handlebars.compile(source)(JSON.parse(values))");
    const QJSValue text = render.call({source, PrintJsonText(values)});
    if (!text.isString()) fail(text);  // What it throws is no error of the engine's own.
    return text.toString();
  });
}

}  // namespace Ivra::WebVisualizerPlugin
