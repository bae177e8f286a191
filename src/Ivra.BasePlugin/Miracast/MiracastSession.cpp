/*
 * Turns the callbacks of one platform cast session into a state, an event for each change and a
 * stream of frames. Start leads to Listening, a transmitter to Connecting, Accept to Connected and
 * the stream to Casting. Every end passes through Disconnect, which gives up the platform session
 * and reports Listening once more.
 */
#include "Ivra.BasePlugin/Miracast/MiracastSession.h"

#include "Ivra.Framework/Core/Async/Safe.h"
#include "Ivra.Framework/Core/Logger.h"
#include "Ivra.Framework/Core/Ownership.h"
#include "Ivra.Framework/Core/Text/Format.h"

namespace Ivra::BasePlugin {
namespace {

constexpr Logger logger{"MiracastSession"};

}  // namespace

void MiracastSession::Start() {
  // The feed must exist before the platform session starts, which is given its sink.
  _feed.emplace([this](const QImage& frame) { Safe::Run([&] { FrameArrived.Raise(frame); }); });
  const std::optional<QString> failure = _session->Start({
      .ConnectionCreated =
          [this](Platform::CastTransmitter transmitter) {
            _transmitter = std::move(transmitter);
            log("connection created");
            setState(SessionState::Connecting);
          },
      .StreamStarted = [this] { setState(SessionState::Casting); },
      .StreamFailed =
          [this](QString why) {
            // The reason is stored before the state changes, so that handlers of StateChanged can
            // read it. The connection itself stays.
            _failure = std::move(why);
            setState(SessionState::Connected);
          },
      .Disconnected =
          [this] {
            log("disconnected");
            Disconnect();
          },
      .Frames = _feed->Sink(),
  });
  if (failure)
    logger.Warn(Format("Session '{0}' failed, status: {1}", _name, *failure));
  else
    logger.Info("Session '" + _name + "' started");
  setState(failure ? SessionState::Error : SessionState::Listening);
}

void MiracastSession::Accept() {
  if (_state != SessionState::Connecting) return;
  log("Accept");
  _session->Accept();
  setState(SessionState::Connected);
}

void MiracastSession::Reject() {
  if (_state != SessionState::Connecting) return;
  log("Reject");
  Disconnect();
}

void MiracastSession::Disconnect() {
  // A second call finds no session and returns, so the end is reported only once.
  if (!_session) return;
  _session->Close();
  ReleaseLater(std::exchange(_session, nullptr));  // It may be the one that tells us.
  _feed.reset();
  _transmitter = {};
  _failure.clear();
  // This comes last, so handlers see a session without transmitter or failure.
  setState(SessionState::Listening);
}

void MiracastSession::SetMuted(bool isMuted) {
  // After the end, the last choice is kept and new ones are ignored.
  if (!_session) return;
  _isMuted = isMuted;
  _session->SetMuted(isMuted);
}

void MiracastSession::setState(SessionState state) {
  // The event carries no value: handlers read State, which must already be the new one.
  _state = state;
  Safe::Run([this] { StateChanged.Raise(); });
}

void MiracastSession::log(const char* what) const { logger.Info(_name + " with " + _transmitter.Name + ' ' + what); }

}  // namespace Ivra::BasePlugin
