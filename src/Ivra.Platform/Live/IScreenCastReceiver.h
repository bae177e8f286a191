#pragma once
#include <QString>
#include <optional>

#include "Ivra.Platform/Live/LiveFeed.h"

namespace Ivra::Platform {

struct CastTransmitter {
  QString Name;
  QString MacAddress;
};

/// One place for one transmitter.
class ICastSession {
 public:
  /// All but `Frames` come from the main thread's event loop.
  struct Events {
    /// The transmitter waits until it is accepted.
    std::function<void(CastTransmitter)> ConnectionCreated;
    std::function<void()> StreamStarted;
    std::function<void(QString why)> StreamFailed;
    std::function<void()> Disconnected;
    FrameSink Frames;
  };

  virtual ~ICastSession() = default;

  /// Listens. Gives the reason if it cannot.
  virtual std::optional<QString> Start(Events events) = 0;
  virtual void Accept() = 0;
  virtual void SetMuted(bool isMuted) = 0;
  /// Ends its connection and its events, as destroying it does.
  virtual void Close() = 0;
};

/// What lets a laptop or a phone project its screen to this machine. Nothing in it waits.
class IScreenCastReceiver {
 public:
  struct Status {
    /// What the wireless adapter lacks; empty where it can receive.
    QString Shortcoming;
    int MaxConnections = 0;
  };

  virtual ~IScreenCastReceiver() = default;

  /// The rest is asked only of one that is.
  virtual bool IsAvailable() const = 0;
  virtual Status GetStatus() const = 0;
  /// How transmitters list this machine; they need no PIN. Gives the reason if that fails.
  virtual std::optional<QString> ApplySettings(const QString& friendlyName, const QString& modelName) = 0;
  virtual std::unique_ptr<ICastSession> CreateSession() = 0;
};

/// This desktop has no receiver.
class NoScreenCastReceiver final : public IScreenCastReceiver {
 public:
  bool IsAvailable() const override { return false; }
  Status GetStatus() const override { return {.Shortcoming = "NotAvailable"}; }
  std::optional<QString> ApplySettings(const QString&, const QString&) override { return "NotAvailable"; }
  std::unique_ptr<ICastSession> CreateSession() override { return nullptr; }
};

}  // namespace Ivra::Platform
