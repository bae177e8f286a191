#include "Ivra.UI/Controls/Board/Input/GestureRecognizer.h"

#include <QtMath>
#include <algorithm>
#include <complex>

#include "Ivra.UI/Controls/Board/Geometry/Placement.h"

namespace Ivra::UI {
namespace {

constexpr double controlSlop = 12;
constexpr Milliseconds velocityWindow = 80ms;
constexpr Milliseconds pause = 50ms;  // A finger that rested this long before it left flings nothing.
constexpr double slowestFling = 0.05;
constexpr double slowestGlide = 0.02;
constexpr double friction = 325;  // The milliseconds in which a glide slows to 1/e.

std::complex<double> toComplex(QPointF point) { return {point.x(), point.y()}; }

}  // namespace

GestureRecognizer::Gestures GestureRecognizer::Press(const Pointer& pointer, double slop) {
  const Gestures caught = _glide ? Cancel() : Gestures();
  if (_contacts.empty()) {
    _firstPress = pointer.Time;
    _reach = 0;
    _recent = {{pointer.Time, {}}};
  }
  if (pointer.IsOnControl) slop = std::max(slop, controlSlop);
  _contacts[pointer.Id] = {pointer.Position, pointer.Position, pointer.Position, slop};
  return caught;
}

GestureRecognizer::Gestures GestureRecognizer::Move(std::span<const Pointer> pointers) {
  bool moved = false;
  for (const Pointer& pointer : pointers) {
    const auto found = _contacts.find(pointer.Id);
    if (found == _contacts.end()) continue;
    Contact& contact = found->second;
    contact.Now = pointer.Position;
    _reach = std::max(_reach, Length(contact.Now - contact.Origin));
    moved |= Length(contact.Now - contact.Before) > (_started ? 0 : contact.Slop);
  }
  if (!moved) return {};

  const Milliseconds now = pointers.front().Time;
  Gesture step = solve();
  step.Travel = _recent.back().Travel + step.To - step.From;
  step.Age = now - _firstPress;
  for (auto& [id, contact] : _contacts) contact.Before = contact.Now;
  _recent.push_back({now, step.Travel});
  while (_recent.size() > 2 && now - _recent.front().Time > velocityWindow) _recent.pop_front();

  if (std::exchange(_started, true)) return {step};
  return {{.Phase = GesturePhase::Started}, step};
}

GestureRecognizer::Gestures GestureRecognizer::Release(const Pointer& pointer) {
  if (!_contacts.erase(pointer.Id) || IsTouched()) return {};
  const QPointF velocity = velocityAt(pointer.Time);
  if (Length(velocity) < slowestFling) return Cancel();
  _glide = Flight{.Velocity = velocity};
  return {{.Phase = GesturePhase::InertiaStarting, .Velocity = velocity}};
}

GestureRecognizer::Gestures GestureRecognizer::Glide(Milliseconds time) {
  if (!_glide) return {};
  const double left = std::exp(-static_cast<double>(time.count()) / friction);
  const QPointF flown = _glide->Velocity * friction * (1 - left);
  const Gesture step{.From = std::exchange(_glide->Flown, flown),
                     .To = flown,
                     .Travel = _recent.back().Travel + flown,
                     .Velocity = _glide->Velocity * left,
                     .IsInertial = true};
  if (Length(step.Velocity) >= slowestGlide) return {step};
  return {step, Cancel().front()};
}

GestureRecognizer::Gestures GestureRecognizer::Cancel() {
  _contacts.clear();
  _glide.reset();
  if (!std::exchange(_started, false)) return {};
  return {{.Phase = GesturePhase::Completed}};
}

double GestureRecognizer::WayOf(PointerId pointer) const {
  const auto found = _contacts.find(pointer);
  return found == _contacts.end() ? 0 : Length(found->second.Now - found->second.Origin);
}

/// The move, scale and turn that fit all fingers best, by least squares.
Gesture GestureRecognizer::solve() const {
  Gesture step;
  const auto count = static_cast<double>(_contacts.size());
  for (const auto& [id, contact] : _contacts) {
    step.From += contact.Before / count;
    step.To += contact.Now / count;
  }

  std::complex<double> correlation;
  double spread = 0;
  for (const auto& [id, contact] : _contacts) {
    const std::complex<double> before = toComplex(contact.Before - step.From);
    correlation += std::conj(before) * toComplex(contact.Now - step.To);
    spread += std::norm(before);
  }
  if (spread < 1 || std::abs(correlation) < 1) return step;  // One finger, or several on one spot.
  step.Radius = std::sqrt(spread / count);

  const std::complex<double> change = correlation / spread;
  if (std::abs(change - 1.0) < 1e-9) return step;  // Rounding is no pinch.
  step.Scale = std::abs(change);
  step.Rotation = qRadiansToDegrees(std::arg(change));
  return step;
}

QPointF GestureRecognizer::velocityAt(Milliseconds release) const {
  const Sample &first = _recent.front(), &last = _recent.back();
  if (release - last.Time > pause || last.Time <= first.Time) return {};
  return (last.Travel - first.Travel) / static_cast<double>((last.Time - first.Time).count());
}

}  // namespace Ivra::UI
