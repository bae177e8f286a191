#pragma once
#include <gmock/gmock.h>

#include "Ivra.Framework/Core/Async/TaskExtensions.h"
#include "Support/LogRecorder.h"
#include "Support/Project/OpenProject.h"

namespace Ivra::Testing {

/// A document that may be told to wait or to fail while it is prepared.
struct Document : Sdk::IItemExtension {
  Task<> PrepareAsync(ItemProgressInfo progress) override {
    const auto self = SharedFrom(this);
    if (GetItem().Metadata().GetValue("waits", false)) co_await WaitAsync(Gate.GetTask(), progress.CancellationToken);
    if (GetItem().Metadata().GetValue("fails", false)) throw Exception("torn");
  }
  void Hurry() override { ++Hurries; }
  TaskSource<> Gate;
  int Hurries = 0;
};

struct Video final : Sdk::IItemExtension, Sdk::IMediaExtension {};

struct Paper final : Sdk::IItemExtension, Sdk::IPluginItemExtension {
  void Setup(Core::Item& item) override { item.IgnorableDataKeys = {"board.position"}; }
};

/// Holds its instance, as view-models may, and counts what it hears.
struct DocumentViewModel final : QObject, Sdk::IItemInstanceExtensionView {
  void Initialize(const std::shared_ptr<IWorkspaceItemInstance>& instance) override {
    Shown = instance;
    Listening = instance->Data().ValueChanged.Subscribe([this](const QString&) { ++Changes; });
    instance->EnsureAction("print", [](auto&) {});
    if (instance->Data().GetValue("breaksView", false)) throw Exception("no view");
  }
  void Cleanup() override { Listening.Reset(); }

  std::shared_ptr<IWorkspaceItemInstance> Shown;
  int Changes = 0;
  Subscription Listening;
};

struct ServiceRecorder final : Sdk::IProjectService {
  void OnProjectEntered(const std::shared_ptr<IProject>&) override {}
  void OnProjectExit() override { Heard.append("exit"); }
  void OnItemInstanceRemovedFromWorkspace(const QString& id) override { Heard.append("removed " + id); }
  void OnItemInstanceDestroyed(const QString& id) override { Heard.append("destroyed " + id); }
  QStringList Heard;
};

/// A universe with "a.doc" and "b.doc", and kinds for documents, videos, pictures and paper.
class SampleProject : public testing::Test {
 protected:
  SampleProject() {
    declare<Document>("Test.Document", "doc");
    declare<Video>("Test.Video", "mp4");
    declare<Paper>("Ivra.UI.Paper", "paper");
    project.Write("a.doc");
    project.Write("b.doc");
  }

  std::shared_ptr<Core::Item> paper() { return project->GetOrCreatePluginItem<Paper>(); }

  std::shared_ptr<ServiceRecorder> addService() {
    const auto service = std::make_shared<ServiceRecorder>();
    project->AddProjectService(service);
    return service;
  }

  template <class Extension>
  void declare(const QString& id, const QString& fileType) {
    const auto kind = std::make_shared<Sdk::ItemExtensionInfo>();
    kind->Id = id;
    kind->CanImportFromUri = true;
    kind->SetExtension<Extension, DocumentViewModel>("qrc:/View.qml");
    kind->AddIdentifier(ResourceStoreType::File, {fileType});
    project.Register(kind);
  }

  LogRecorder log;
  OpenProject project;
};

}  // namespace Ivra::Testing
