#include "Ivra.NdiPlugin/Runtime/NdiRuntime.h"

#include "Ivra.Framework/Core/Exceptions.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Services/Res.h"

namespace Ivra::NdiPlugin {
namespace {

constexpr Logger logger{"NDIFinder"};

}  // namespace

NdiRuntime::~NdiRuntime() {
  for (Worker& worker : _workers) worker.Stop.request_stop();
  while (!_workers.empty()) onFinished(_workers.begin());
}

Subscription NdiRuntime::Run(const QString& threadName, Work work) {
  if (_workers.empty()) initializeNdiLibs();
  const auto worker = _workers.emplace(_workers.end());
  worker->Thread.reset(QThread::create([library = _library, work = std::move(work), token = worker->Stop.get_token()] {
    try {
      work(*library, token);
    } catch (...) {
      logger.Error(QThread::currentThread()->objectName() + " failed", std::current_exception());
    }
  }));
  worker->Thread->setObjectName(threadName);
  QObject::connect(worker->Thread.get(), &QThread::finished, &_home, [this, worker] { onFinished(worker); });
  worker->Thread->start();
  return Subscription([stop = worker->Stop]() mutable { stop.request_stop(); });
}

void NdiRuntime::initializeNdiLibs() {
  if (!_failure) {
    logger.Info("NDILib initializing...");
    if (_library && _library->Initialize()) return logger.Info("NDILib initialized!");
    _failure = Res::Get(_library && !_library->IsSupportedCpu() ? "Ndi.IncompatibleCpu" : "Ndi.Unavailable");
  }
  throw Exception(*_failure);
}

void NdiRuntime::onFinished(std::list<Worker>::iterator worker) {
  worker->Thread->wait();
  _workers.erase(worker);
  if (_workers.empty()) _library->Destroy();
}

}  // namespace Ivra::NdiPlugin
