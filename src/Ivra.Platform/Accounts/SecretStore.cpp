#include "Ivra.Platform/Accounts/SecretStore.h"

#include <qt6keychain/keychain.h>
#include <QCoreApplication>

namespace Ivra::Platform {
namespace {

/// It deletes itself when it has finished.
template <class Job>
Job* StartJob(const QString& key) {
  auto* job = new Job(QCoreApplication::applicationName(), qApp);
  job->setKey(key);
  QObject::connect(job, &Job::finished, [job] {
    if (job->error() != QKeychain::NoError && job->error() != QKeychain::EntryNotFound)
      qWarning("The keyring cannot be used, so a sign-in lasts until the program ends: %s",
               qPrintable(job->errorString()));
  });
  job->start();  // From the event loop.
  return job;
}

}  // namespace

void KeyringSecretStore::Read(const QString& key, std::function<void(QString)> answer) {
  auto* job = StartJob<QKeychain::ReadPasswordJob>(key);
  QObject::connect(job, &QKeychain::Job::finished, [job, answer = std::move(answer)] { answer(job->textData()); });
}

void KeyringSecretStore::Write(const QString& key, const QString& secret) {
  StartJob<QKeychain::WritePasswordJob>(key)->setTextData(secret);
}

void KeyringSecretStore::Remove(const QString& key) { StartJob<QKeychain::DeletePasswordJob>(key); }

}  // namespace Ivra::Platform
