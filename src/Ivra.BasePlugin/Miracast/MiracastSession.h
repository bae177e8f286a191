#pragma once
#include "Ivra.Framework/Core/Event.h"
#include "Ivra.Platform/Live/IScreenCastReceiver.h"

namespace Ivra::BasePlugin {

enum class SessionState { None, Listening, Connecting, Connected, Casting, Error };

/// Waits for one transmitter, and serves it until either side ends that. It is not used again afterwards.
class MiracastSession {
 public:
  MiracastSession(std::unique_ptr<Platform::ICastSession> session, QString name)
      : _session(std::move(session)), _name(std::move(name)) {}

  void Start();
  /// Both do nothing unless a transmitter is asking.
  void Accept();
  void Reject();
  void Disconnect();

  SessionState State() const { return _state; }
  /// Empty without a connection.
  const Platform::CastTransmitter& Transmitter() const { return _transmitter; }
  /// Why the stream cannot be played; else empty.
  const QString& Failure() const { return _failure; }
  bool IsMuted() const { return _isMuted; }
  void SetMuted(bool isMuted);

  Event<> StateChanged;
  Event<QImage> FrameArrived;

 private:
  void setState(SessionState state);
  void log(const char* what) const;

  std::shared_ptr<Platform::ICastSession> _session;  // Null after the end.
  QString _name;
  SessionState _state = SessionState::None;
  Platform::CastTransmitter _transmitter;
  QString _failure;
  bool _isMuted = false;
  std::optional<Platform::LiveFeed> _feed;
};

}  // namespace Ivra::BasePlugin
