#pragma once

namespace Ivra::Sdk {

/// For `IProject::FindData<QString>`: eight random letters by which the storage of the web pages that a project brings
/// is told from that of other projects' pages. A project keeps them whatever it is called and wherever it lies.
constexpr auto PagesId = "kova.pages.id";

}  // namespace Ivra::Sdk
