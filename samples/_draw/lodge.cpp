// Traces the lodge and what is seen from it:  lodge WHAT OUT.ppm WIDTH HEIGHT [SECONDS] [SAMPLES]
// WHAT is terrace, flight, or a face of the hall: hall:f, hall:b, hall:r, hall:l, hall:u, hall:d.
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <thread>
#include <vector>
// Serves as point, direction and colour; the product of two vectors tints one colour by another.
// In the scenes x is right, y is ahead and z is up. Some functions index the members from &x, so
// x, y and z must stay three adjacent doubles in this order.
struct Vector {
  double x, y, z;
  Vector operator+(Vector o) const { return {x + o.x, y + o.y, z + o.z}; }
  Vector operator-(Vector o) const { return {x - o.x, y - o.y, z - o.z}; }
  Vector operator*(double k) const { return {x * k, y * k, z * k}; }
  Vector operator*(Vector o) const { return {x * o.x, y * o.y, z * o.z}; }
};

double dot(Vector a, Vector b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
Vector unit(Vector a) { return a * (1 / std::sqrt(dot(a, a))); }
// Clamps t, so callers may pass sums that run past 0 or 1.
Vector mix(Vector a, Vector b, double t) {
  t = std::clamp(t, 0., 1.);
  return a * (1 - t) + b * t;
}

// Eases from 0 at a to 1 at b. The edges may be given in reverse: smooth(0.16, 0, depth) is 1 at
// depth 0 and falls to 0 at 0.16. They must differ, as their distance is the divisor.
double smooth(double a, double b, double x) {
  double t = std::clamp((x - a) / (b - a), 0., 1.);
  return t * t * (3 - 2 * t);
}

// A hash to 0..1 without any state: the same three numbers give the same value in every thread and
// every frame, which keeps textures still. The unsigned arithmetic is meant to wrap.
double chance(int x, int y, int s) {
  unsigned h = x * 374761393u + y * 668265263u + s * 2246822519u;
  h = (h ^ (h >> 13)) * 1274126177u;
  return ((h ^ (h >> 16)) & 0xffffff) / double(0xffffff);
}

// Blends the chances of the four surrounding grid corners. floor, unlike a plain cast, also rounds
// negative coordinates down, so the pattern runs on across zero.
double noise(double x, double y, int s) {
  int ix = std::floor(x), iy = std::floor(y);
  double fx = x - ix, fy = y - iy;
  fx = fx * fx * (3 - 2 * fx);
  fy = fy * fy * (3 - 2 * fy);
  return (chance(ix, iy, s) * (1 - fx) + chance(ix + 1, iy, s) * fx) * (1 - fy) +
         (chance(ix, iy + 1, s) * (1 - fx) + chance(ix + 1, iy + 1, s) * fx) * fy;
}

// Adds o layers of noise, each about twice as fine and half as strong, with its own seed. The
// weights add up to less than 1: four layers reach at most 0.9375.
double clouds(double x, double y, int s, int o) {
  double a = 0.5, r = 0;
  for (int i = 0; i < o; i++) {
    r += a * noise(x, y, s + i);
    x *= 2.03;
    y *= 2.03;
    a *= 0.5;
  }
  return r;
}

// periodic 1D ridge over azimuth
double ridge(double az, int s, double f) {  // az -pi..pi ; sample on circle for periodicity
  // The azimuth becomes a point on a circle of radius f, so -pi and pi meet without a seam. A
  // larger f crosses more noise and gives more peaks.
  double cx = std::cos(az) * f + 50, cy = std::sin(az) * f + 50;
  double r = 0, a = 0.5;
  for (int i = 0; i < 7; i++) {
    // Folds the noise at its middle: 0.5 gives 1, while 0 and 1 give 0. The fold is what makes
    // crests sharp instead of round.
    r += a * (1 - std::fabs(2 * noise(cx, cy, s + i) - 1));
    cx *= 2.1;
    cy *= 2.1;
    a *= 0.48;
  }
  return r;
}
// Written by main before the threads start and only read after that. It moves the clouds, the
// water and the balloons.
double seconds = 0;
// Expects a unit vector. Directions below the horizon get the horizon's colour. Parts of a colour
// may exceed 1 here, which main compresses later.
Vector sky(Vector d) {  // warm evening
  Vector sun = unit({0.55, 0.8, 0.16});
  double h = std::max(0., d.z);
  Vector c = mix(Vector{0.98, 0.80, 0.58}, Vector{0.36, 0.55, 0.80}, std::pow(h, 0.45));
  c = mix(c, Vector{0.13, 0.27, 0.52}, smooth(0.35, 1, h));
  double s = std::max(0., dot(d, sun));
  c = c + Vector{1, 0.72, 0.4} * (0.35 * std::pow(s, 8) + 0.8 * std::pow(s, 180));
  // The sun's disc: a cosine of 0.9994 is about two degrees from its centre.
  if (s > 0.9994) c = Vector{1.6, 1.5, 1.2};
  if (d.z > 0.02) {
    // Projects the direction onto a flat layer of clouds, so they crowd together towards the
    // horizon. The 0.12 keeps the scale finite there.
    double k = 1 / (d.z + 0.12);
    double n = clouds(d.x * k * 1.3 + seconds * 0.05 + 9, d.y * k * 1.3 + 4, 77, 5);
    double cl = smooth(0.46, 0.72, n) * smooth(0.02, 0.16, d.z) * 0.85;
    Vector cc = mix(Vector{0.72, 0.66, 0.72}, Vector{1.05, 0.93, 0.82}, smooth(0.45, 0.8, n) + 0.3 * s);
    c = mix(c, cc, cl);
  }
  return c;
}

// Only the direction counts, not where the viewer stands, so windows can show this view as it is.
// Azimuth 0 is straight ahead along y and grows towards x.
Vector land(Vector d) {  // mountains + lake seen at infinity
  double az = std::atan2(d.x, d.y), el = std::atan2(d.z, std::hypot(d.x, d.y));
  Vector c = sky(d);
  Vector sun = unit({0.55, 0.8, 0.16});
  double toward = 0.5 + 0.5 * dot(unit({d.x, d.y, 0}), unit({sun.x, sun.y, 0}));
  struct L {
    int s;
    double f, base, amp;
    Vector c;
    double haze;
  };
  // Sorted from the farthest range to the nearest, because the loop paints each one over those
  // before it.
  L ls[] = {{11, 1.7, 0.02, 0.42, {0.42, 0.47, 0.62}, 0.62},
            {31, 2.6, -0.02, 0.30, {0.27, 0.35, 0.46}, 0.36},
            {57, 4.2, -0.045, 0.17, {0.13, 0.22, 0.24}, 0.12}};
  for (auto& l : ls) {
    // The crest's elevation in radians; a ridge value of 0.35 lies exactly at the base. With 0.6
    // the first range reaches 0.02 + 0.42 * 0.25 = 0.125.
    double r = l.base + l.amp * (ridge(az, l.s, l.f) - 0.35);
    if (el < r) {
      double depth = r - el;
      double n = clouds(az * 14, el * 26, l.s + 3, 4);
      Vector m = l.c * (0.75 + 0.5 * n);
      // The seed 11 also identifies the farthest range, the only one with snow, so changing it in
      // the table has to be repeated here.
      if (l.s == 11) {
        double snow = smooth(0.10, 0.26, el + 0.12 * (n - 0.5));
        m = mix(m, Vector{0.93, 0.9, 0.95} * (0.7 + 0.45 * n), snow);
      }
      // The warm haze is strongest at the crest and in the direction of the sun, and fades within
      // 0.16 below the crest; a small constant share remains.
      m = mix(m, Vector{0.98, 0.80, 0.62},
              l.haze * (0.25 + 0.6 * toward) * smooth(0.16, 0, depth) * 0.8 + l.haze * 0.18);
      c = m;
    }
  }
  // Replaces whatever the ranges painted below this elevation.
  if (el < -0.03) {  // lake
    Vector r = {d.x, d.y, -d.z};
    double k = 1 / std::max(0.02, -d.z);
    double w = clouds(d.x * k * 2.2 + seconds * 0.5, d.y * k * 6 + seconds * 0.9, 5, 3) - 0.5;
    // The waves tilt the mirrored ray, and the absolute value with the small addition keeps it
    // above the horizon, where sky has something to show.
    r.z = std::fabs(r.z + w * 0.05) + 0.004;
    r = unit(r);
    double el2 = std::atan2(r.z, std::hypot(r.x, r.y));
    Vector refl = sky(r);
    // Mirrors the ranges as flat silhouettes, again from far to near, so the nearest wins.
    for (auto& l : ls) {
      double rr = l.base + l.amp * (ridge(az + w * 0.02, l.s, l.f) - 0.35);
      if (el2 < rr * 0.92) refl = mix(l.c, Vector{0.9, 0.75, 0.6}, l.haze * 0.3);
    }
    // Water reflects more at a flat angle: the share is 0.35 looking straight down and nears 0.9
    // at the horizon.
    double fr = 0.35 + 0.55 * std::pow(1 - std::fabs(d.z), 3);
    c = mix(Vector{0.05, 0.14, 0.2}, refl * 0.92, fr);
  }
  return c;
}

// u runs across the planks and v along them. Each plank has its own tone and its own shift of the
// grain, so neighbours do not continue one another. The outer 3.5 percent on either side darken
// into a gap: for a plank of 0.22 that is about 0.008.
Vector wood(double u, double v, double plank, Vector a, Vector b, int s) {
  double p = std::floor(u / plank);
  double f = u / plank - p;
  double tone = chance(int(p), 3, s);
  double g = clouds(u * 9 / plank * 0.6 + p * 7, v * 0.7, s, 4) +
             0.25 * std::sin(40 * clouds(u / plank * 1.5 + p * 3, v * 0.22, s + 5, 3));
  Vector c = mix(a, b, 0.25 * tone + 0.6 * g);
  double gap = std::min(f, 1 - f);
  return c * (0.35 + 0.65 * smooth(0, 0.035, gap));
}

// Cuts the ray with the three pairs of planes and keeps the stretch that lies within all of them.
// On entry t is the farthest distance that still counts, on success the distance of the hit; a
// miss leaves t and n unchanged. A ray that starts inside the box counts as a miss.
bool box(Vector o, Vector d, Vector lo, Vector hi, double& t, Vector& n) {
  double t0 = 1e-4, t1 = t;
  int ax = -1;
  double sg = 0;
  const double *O = &o.x, *D = &d.x, *A = &lo.x, *B = &hi.x;
  for (int i = 0; i < 3; i++) {
    double inv = 1 / D[i], a = (A[i] - O[i]) * inv, b = (B[i] - O[i]) * inv;
    // A ray that climbs along an axis enters by the low face, whose normal is -1. If the two
    // distances had to be swapped, it enters by the high face.
    double s = -1;
    if (a > b) {
      std::swap(a, b);
      s = 1;
    }
    if (a > t0) {
      t0 = a;
      ax = i;
      sg = s;
    }
    t1 = std::min(t1, b);
    if (t0 > t1) return false;
  }
  if (ax < 0) return false;
  t = t0;
  n = {0, 0, 0};
  (&n.x)[ax] = sg;
  return true;
}

// Starts with the view and lets each surface replace the colour if it is hit no farther away than
// t, the nearest distance so far. The order of the solids therefore matters only at equal
// distance, where the later one wins.
Vector terrace(Vector d) {
  Vector o = {0, 0, 1.65};
  Vector sun = unit({0.55, 0.8, 0.16});
  double t = 1e9;
  Vector n;
  Vector c = land(d);
  bool hit = false;
  // deck
  if (d.z < 0) {
    // Where the ray meets the floor at z = 0; the condition above rules out a division by zero.
    double tt = -o.z / d.z;
    Vector p = o + d * tt;
    if (p.y < 2.6 && p.y > -3.4 && std::fabs(p.x) < 6) {
      t = tt;
      hit = true;
      Vector w = wood(p.x, p.y, 0.22, {0.42, 0.28, 0.17}, {0.74, 0.53, 0.34}, 8);
      double sh = 1;
      // railing shadow-ish bands & wall occlusion
      sh *= 0.55 + 0.45 * smooth(-3.4, -1.2, p.y);
      double q = p.x + p.y * 0.69;
      // Position within diagonal bands 0.5 apart. The middle of each, at f = 0.5, is darkened to
      // 0.82, and beyond 0.12 from it there is no effect.
      double f = q / 0.5 - std::floor(q / 0.5);
      if (p.y > 0.2) sh *= 0.82 + 0.18 * smooth(0.05, 0.12, std::fabs(f - 0.5));
      c = w * Vector{1.12, 0.95, 0.8} * sh;
    }
  }
  // Passing a copy of t to box limits the search to what is nearer. The colour from col is then
  // lit by a base of 0.42, by the sun according to the face's angle, and by a little more on top
  // faces.
  auto solid = [&](Vector lo, Vector hi, auto col) {
    double tt = t;
    Vector nn;
    if (box(o, d, lo, hi, tt, nn)) {
      t = tt;
      hit = true;
      Vector p = o + d * tt;
      double l = 0.42 + 0.62 * std::max(0., dot(nn, sun)) + 0.12 * std::max(0., nn.z);
      c = col(p, nn) * l * Vector{1.08, 0.97, 0.88};
    }
  };
  auto rail = [&](Vector p, Vector) {
    return wood(p.z * 3 + p.x * 0.2, p.x * 2 + p.y * 2, 0.5, {0.4, 0.25, 0.15}, {0.62, 0.42, 0.26}, 15);
  };
  for (double x = -6; x <= 6.01; x += 1.5) solid({x - 0.05, 2.5, 0}, {x + 0.05, 2.6, 1.05}, rail);
  solid({-6.05, 2.46, 1.0}, {6.05, 2.64, 1.08}, rail);
  solid({-6.05, 2.53, 0.32}, {6.05, 2.57, 0.36}, rail);
  solid({-6.05, 2.53, 0.62}, {6.05, 2.57, 0.66}, rail);
  for (double sx : {-6., 6.}) {
    for (double y = -3; y <= 2.5; y += 1.4) solid({sx - 0.05, y, 0}, {sx + 0.05, y + 0.1, 1.05}, rail);
    solid({sx - 0.09, -3.4, 1.0}, {sx + 0.09, 2.6, 1.08}, rail);
    solid({sx - 0.02, -3.4, 0.32}, {sx + 0.02, 2.6, 0.36}, rail);
    solid({sx - 0.02, -3.4, 0.62}, {sx + 0.02, 2.6, 0.66}, rail);
  }
  // lodge wall
  solid({-6, -4, 0}, {6, -3.4, 3.3}, [&](Vector p, Vector) {
    // The first match returns, so the door comes before the windows and those before the logs.
    // Within the door the frame is tested first, then the knob over the wood.
    if (std::fabs(p.x) < 0.6 && p.z < 2.2) {
      if (std::fabs(p.x) > 0.5 || p.z > 2.1) return Vector{0.25, 0.15, 0.09};
      Vector w = wood(p.x + 0.5, p.z, 0.25, {0.35, 0.12, 0.08}, {0.55, 0.2, 0.13}, 21);
      if (std::hypot(p.x - 0.38, p.z - 1.02) < 0.035) return Vector{1.2, 1, 0.5};
      return w;
    }
    for (double wx : {-3.2, 3.2}) {
      double a = std::fabs(p.x - wx), b = std::fabs(p.z - 1.55);
      if (a < 1.0 && b < 0.72) {
        if (a > 0.9 || b > 0.62 || a < 0.03 || b < 0.03) return Vector{0.93, 0.9, 0.84};
        double glow = 0.7 + 0.3 * clouds(p.x * 2, p.z * 2, 6, 3);
        // Brighter than 1, so the window still seems lit from inside after solid has multiplied it
        // by the daylight.
        return Vector{1.5, 1.05, 0.55} * glow;
      }
    }
    double row = p.z / 0.3;
    double f = row - std::floor(row);
    // Rounds each log: the factor is 0.55 at the seams and 1.1 halfway up.
    double r = std::sin(f * 3.14159);
    return wood(p.z, p.x, 0.3, {0.33, 0.2, 0.11}, {0.6, 0.4, 0.24}, 33) * (0.55 + 0.55 * r);
  });
  solid({-6.6, -4.2, 3.3}, {6.6, -2.3, 3.45}, [&](Vector p, Vector nn) {
    return nn.z < 0 ? wood(p.x, p.y, 0.3, {0.3, 0.19, 0.11}, {0.52, 0.35, 0.2}, 41) : Vector{0.3, 0.16, 0.12};
  });
  // table & bench
  solid({-2.9, 0.5, 0.68}, {-1.5, 1.4, 0.75},
        [&](Vector p, Vector) { return wood(p.y, p.x, 0.18, {0.5, 0.3, 0.18}, {0.8, 0.56, 0.34}, 51); });
  for (double x : {-2.8, -1.7})
    for (double y : {0.6, 1.2}) solid({x, y, 0}, {x + 0.09, y + 0.09, 0.68}, rail);
  solid({-2.9, 1.62, 0.4}, {-1.5, 1.92, 0.46},
        [&](Vector p, Vector) { return wood(p.y, p.x, 0.15, {0.5, 0.3, 0.18}, {0.8, 0.56, 0.34}, 53); });
  for (double x : {-2.8, -1.7}) solid({x, 1.68, 0}, {x + 0.09, 1.84, 0.4}, rail);
  solid({-2.3, 0.85, 0.75}, {-2.12, 1.03, 0.9}, [&](Vector, Vector) { return Vector{0.85, 0.25, 0.18}; });
  // planter
  solid({1.7, 1.7, 0}, {3.1, 2.2, 0.45},
        [&](Vector p, Vector) { return wood(p.x, p.z, 0.35, {0.42, 0.26, 0.16}, {0.64, 0.44, 0.27}, 61); });
  // Flowers as spheres above the planter. Places and sizes come from chance with the index, so
  // each ray and each frame sees the same ones.
  for (int i = 0; i < 46; i++) {
    Vector ce = {1.78 + 1.25 * chance(i, 1, 9), 1.78 + 0.35 * chance(i, 2, 9), 0.5 + 0.16 * chance(i, 3, 9)};
    double r = 0.06 + 0.05 * chance(i, 4, 9);
    Vector oc = o - ce;
    // The usual equation for a sphere, short of one factor because d has length 1. q is positive
    // only when the ray passes through, and the smaller root is the near side.
    double b = dot(oc, d), q = b * b - dot(oc, oc) + r * r;
    if (q > 0) {
      double tt = -b - std::sqrt(q);
      if (tt > 0 && tt < t) {
        t = tt;
        Vector nn = unit(o + d * tt - ce);
        Vector col = i % 3 == 0   ? Vector{0.9, 0.28, 0.3}
                     : i % 3 == 1 ? Vector{0.95, 0.75, 0.3}
                                  : Vector{0.25, 0.5, 0.2};
        c = col * (0.45 + 0.65 * std::max(0., dot(nn, sun)));
        hit = true;
      }
    }
  }
  (void)hit;
  return c;
}

// The eye is inside the room, where box would report a miss, so the loop finds the wall, floor or
// ceiling itself. Furniture then replaces it through solid, and the light comes last.
Vector hall(Vector d) {
  Vector o = {0, 0, 1.6};
  Vector lo = {-4.2, -5, 0}, hi = {4.2, 5, 3.6};
  double t = 1e9;
  Vector p, n;
  for (int i = 0; i < 3; i++) {
    double D = (&d.x)[i], O = (&o.x)[i];
    double w = D > 0 ? (&hi.x)[i] : (&lo.x)[i];
    // A zero D makes this infinite, and the test below rejects it.
    double tt = (w - O) / D;
    if (tt > 0 && tt < t) {
      t = tt;
      n = {0, 0, 0};
      (&n.x)[i] = D > 0 ? -1 : 1;
    }
  }
  p = o + d * t;
  Vector c;
  // Set for what shines by itself, the views and the fire, which must skip the room's light at the
  // end.
  bool emit = false;
  Vector fire = {-3.9, 0, 0.5};
  if (n.z > 0) {
    c = wood(p.x, p.y, 0.24, {0.4, 0.24, 0.13}, {0.72, 0.5, 0.3}, 3);
    // Below 1 inside an ellipse around (-1.2, 0): the rug. Six pairs of rings alternate by the
    // fraction of e * 6, and the border begins at 0.93.
    double e = std::hypot((p.x + 1.2) / 1.9, (p.y) / 1.5);
    if (e < 1) {
      double ring = std::fmod(e * 6, 1);
      c = e > 0.93 ? Vector{0.9, 0.85, 0.72} : ring < 0.5 ? Vector{0.62, 0.13, 0.12} : Vector{0.75, 0.2, 0.15};
      c = c * (0.85 + 0.3 * clouds(p.x * 22, p.y * 22, 4, 2));
    }
  } else if (n.z < 0) {
    c = wood(p.x, p.y, 0.4, {0.42, 0.28, 0.17}, {0.68, 0.5, 0.32}, 5);
  } else {
    // The coordinate along the wall: y on the side walls, x at the front and back.
    double u = n.x != 0 ? p.y : p.x;
    double row = p.z / 0.28;
    double f = row - std::floor(row);
    c = wood(p.z, u, 0.28, {0.38, 0.23, 0.13}, {0.66, 0.45, 0.27}, 7) * (0.6 + 0.5 * std::sin(f * 3.14159));
    if (n.y < 0) {  // front: large window with the view
      double a = std::fabs(p.x), b = std::fabs(p.z - 1.75);
      if (a < 3 && b < 1.25) {
        if (a > 2.88 || b > 1.14 || std::fabs(a - 1) < 0.05)
          c = Vector{0.9, 0.87, 0.8};
        else {
          c = land(d) * 1.1;
          emit = true;
        }
      }
    }
    if (n.y > 0) {
      double a = std::fabs(p.x + 1.8);
      if (a < 0.62 && p.z < 2.2)
        c = (a > 0.52 || p.z > 2.1) ? Vector{0.25, 0.15, 0.09}
                                    : wood(p.x, p.z, 0.26, {0.35, 0.12, 0.08}, {0.55, 0.2, 0.13}, 21);
      double b = std::fabs(p.x - 1.7), q = std::fabs(p.z - 1.8);
      if (b < 1.1 && q < 0.7) {
        if (b > 1.02 || q > 0.62)
          c = Vector{0.75, 0.6, 0.3};
        else {
          // A painting: the direction comes from the place on the canvas and not from d, so the
          // picture stays the same from wherever it is seen. Without emit it is lit like the wall.
          Vector dd = unit({(p.x - 1.7) * 0.8 + 0.3, 1, (p.z - 1.72) * 0.5});
          c = land(dd) * 0.9;
        }
      }
    }
    if (n.x < 0) {
      for (double wy : {-2.4, 2.4}) {
        double a = std::fabs(p.y - wy), b = std::fabs(p.z - 1.75);
        if (a < 0.95 && b < 0.85) {
          if (a > 0.86 || b > 0.76 || a < 0.03 || b < 0.03)
            c = Vector{0.9, 0.87, 0.8};
          else {
            c = land(d) * 1.1;
            emit = true;
          }
        }
      }
      if (std::fabs(p.y) < 0.9 && p.z < 2.4) {
        // Height above the shelf below; 2.4 holds five shelves of 0.48.
        double s = std::fmod(p.z, 0.48);
        c = Vector{0.35, 0.22, 0.13};
        if (s < 0.36 && s > 0.02 && std::fabs(p.y) < 0.84 && p.z > 0.1) {
          // The number of the book, each 0.07 wide: at p.y = 0.1 it is floor(0.94 / 0.07) = 13.
          // Number and shelf together choose its height and colour, and above the book the shelf
          // is dark.
          int k = std::floor((p.y + 0.84) / 0.07);
          double h = 0.2 + 0.15 * chance(k, int(p.z / 0.48), 2);
          if (s < h)
            c = mix(Vector{0.7, 0.2, 0.15}, Vector{0.15, 0.4, 0.5}, chance(k, int(p.z / 0.48), 5)) *
                (0.6 + 0.6 * chance(k, 9, 3));
          else
            c = Vector{0.14, 0.09, 0.06};
        }
      }
    }
  }
  auto solid = [&](Vector a, Vector b, auto col) {
    double tt = t;
    Vector nn;
    if (box(o, d, a, b, tt, nn)) {
      t = tt;
      p = o + d * tt;
      n = nn;
      // Cleared before col runs, since col may set it again, as the fire does. Without this,
      // furniture in front of a window would stay unlit.
      emit = false;
      c = col(p, nn, emit);
    }
  };
  // Chooses the two coordinates that lie in the face by its normal. Odd rows shift by 0.17, about
  // half a stone, so the joints do not line up.
  auto stone = [&](Vector q, Vector nn, bool&) {
    double u = std::fabs(nn.x) > 0.5 ? q.y : q.x, v = std::fabs(nn.z) > 0.5 ? q.y : q.z;
    double r = std::floor(v / 0.22);
    double uu = u + 0.17 * (int(r) & 1);
    double k = std::floor(uu / 0.36);
    double f = uu / 0.36 - k, g = v / 0.22 - r;
    double e = std::min({f, 1 - f, (g) * 0.6, (1 - g) * 0.6});
    return Vector{0.55, 0.52, 0.49} * (0.6 + 0.55 * chance(int(k), int(r), 3) + 0.2 * clouds(u * 12, v * 12, 8, 3)) *
           (0.45 + 0.55 * smooth(0.02, 0.07, e));
  };
  solid({-4.2, -1.1, 0}, {-3.5, 1.1, 3.6}, [&](Vector q, Vector nn, bool& e) {
    // The fireplace is no hole but a region painted on the front of the chimney.
    if (nn.x > 0.5 && std::fabs(q.y) < 0.62 && q.z < 1.1 && q.z > 0.12) {
      double fl = clouds(q.y * 5 + 3, q.z * 4 - 1, 12, 4);
      double h = 0.85 - 0.9 * std::fabs(q.y);
      // Strongest low down and near the middle, roughened by noise; k then runs from dark through
      // red to yellow.
      double k = smooth(0.12, 0.75, fl * 1.15 + h * 0.55 - q.z * 0.75);
      e = true;
      return mix(Vector{0.05, 0.03, 0.03}, mix(Vector{0.95, 0.28, 0.05}, Vector{1.6, 1.2, 0.5}, smooth(0.45, 0.95, k)),
                 smooth(0.2, 0.5, k));
    }
    return stone(q, nn, e);
  });
  solid({-3.55, -1.35, 1.35}, {-3.2, 1.35, 1.47},
        [&](Vector q, Vector, bool&) { return wood(q.z * 4, q.y, 0.5, {0.35, 0.2, 0.11}, {0.55, 0.35, 0.2}, 71); });
  Vector red{0.58, 0.17, 0.14}, blue{0.16, 0.32, 0.42};
  auto cloth = [&](Vector k) {
    // Captures by value, because k is gone by the time the returned function is called.
    return [=](Vector q, Vector, bool&) {
      return k * (0.8 + 0.35 * clouds(q.x * 30 + q.z * 11, q.y * 30 + q.z * 17, 6, 2));
    };
  };
  solid({-1.9, 2.3, 0.12}, {0.6, 3.2, 0.48}, cloth(blue));
  solid({-1.9, 3.0, 0.12}, {0.6, 3.3, 0.95}, cloth(blue));
  solid({-2.1, 2.3, 0.12}, {-1.85, 3.3, 0.68}, cloth(blue));
  solid({0.55, 2.3, 0.12}, {0.8, 3.3, 0.68}, cloth(blue));
  solid({-1.9, -3.3, 0.12}, {-0.4, -2.4, 0.48}, cloth(red));
  solid({-1.9, -3.4, 0.12}, {-0.4, -3.1, 0.98}, cloth(red));
  solid({-1.7, -0.45, 0.38}, {-0.5, 0.45, 0.46},
        [&](Vector q, Vector, bool&) { return wood(q.y, q.x, 0.2, {0.45, 0.28, 0.16}, {0.75, 0.52, 0.32}, 81); });
  for (double x : {-1.6, -0.68})
    for (double y : {-0.38, 0.3})
      solid({x, y, 0}, {x + 0.08, y + 0.08, 0.38}, [&](Vector, Vector, bool&) { return Vector{0.35, 0.22, 0.13}; });
  for (double y = -4; y <= 4.1; y += 2)
    solid({-4.2, y - 0.12, 3.25}, {4.2, y + 0.12, 3.6}, [&](Vector q, Vector, bool&) {
      return wood(q.y * 3 + q.z * 2, q.x, 0.6, {0.33, 0.2, 0.11}, {0.52, 0.34, 0.2}, 91);
    });
  solid({-0.03, -0.03, 2.6}, {0.03, 0.03, 3.6}, [&](Vector, Vector, bool&) { return Vector{0.1, 0.1, 0.1}; });
  // Adds a base light, the front window, the right-hand windows and the fire, each weighed by the
  // angle of the surface. No shadows are traced, so furniture does not block any of them.
  if (!emit) {
    double L = 0.52;
    Vector toF = fire - p;
    double df = dot(toF, toF);
    L += 0;
    Vector col = Vector{1, 0.96, 0.9} * L;
    double wnd = std::max(0., dot(n, unit(Vector{0, 4.9, 1.7} - p)));
    double dw = 4.9 - p.y;
    col = col + Vector{0.95, 0.86, 0.78} * (0.85 * wnd / (1 + 0.05 * dw * dw));
    double wr = std::max(0., dot(n, unit(Vector{4.1, 0, 1.7} - p)));
    col = col + Vector{0.85, 0.85, 0.9} * (0.22 * wr);
    col = col + Vector{1.1, 0.5, 0.18} * (1.3 * std::max(0.05, dot(n, unit(toF))) / (0.8 + df * 0.9));
    double ao = 1;
    // Darkens what is close to a corner. Adding the normal takes a wall's own axis out: on a side
    // wall the distance is 0, but 0 + 1 is beyond 0.7 and gives full light.
    ao *= 0.55 + 0.45 * smooth(0, 0.7, std::min({p.x - lo.x, hi.x - p.x}) + std::fabs(n.x));
    ao *= 0.55 + 0.45 * smooth(0, 0.7, std::min(p.y - lo.y, hi.y - p.y) + std::fabs(n.y));
    ao *= 0.6 + 0.4 * smooth(0, 0.6, std::min(p.z, hi.z - p.z) + std::fabs(n.z));
    c = c * col * ao;
  }
  return c;
}

Vector balloons(Vector d) {
  Vector c = land(d);
  // balloons drift around, a boat crosses
  for (int i = 0; i < 5; i++) {
    // Spreads the five about a fifth of a turn apart, each drifting faster than the one before.
    // The elevation stays below 0.45, so the cross product with the vertical further down never
    // vanishes.
    double az = i * 1.256 + 0.35 + seconds * 0.10 * (1 + 0.2 * i),
           el = 0.20 + 0.11 * ((i * 2) % 3) + 0.02 * std::sin(seconds + i);
    Vector ce = Vector{std::cos(el) * std::sin(az), std::cos(el) * std::cos(az), std::sin(el)};
    double r = 0.075 + 0.012 * (i % 3);
    Vector up = unit(Vector{0, 0, 1} - ce * ce.z);
    Vector ri = {ce.y * up.z - ce.z * up.y, ce.z * up.x - ce.x * up.z, ce.x * up.y - ce.y * up.x};
    double x = dot(d, ri) / r, y = dot(d, up) / r;
    // x and y are just as small on the opposite side of the sky, where a second balloon would
    // appear without this.
    if (dot(d, ce) < 0.9) continue;
    // Shrinking y in the lower half stretches the envelope down to -1.25.
    double q = std::hypot(x, y > 0 ? y : y * 0.8);
    if (q < 1) {
      double z = std::sqrt(1 - q * q);
      // Stripes by the angle around the balloon, a quarter radian each. The 3.2 keeps the number
      // positive: at x = 0 it is floor(12.8) = 12, which is even and gets the pale colour.
      int st = std::floor((std::atan2(x, z) + 3.2) * 4);
      Vector a = i % 2 ? Vector{0.9, 0.25, 0.2} : Vector{0.2, 0.45, 0.8};
      Vector k = st & 1 ? a : Vector{0.98, 0.9, 0.75};
      c = k * (0.5 + 0.5 * z + 0.25 * x);
    }
    if (std::fabs(x) < 0.16 && y < -1.5 && y > -1.78) c = Vector{0.4, 0.25, 0.13};
    if ((std::fabs(std::fabs(x) - 0.2 + (-1.5 - y) * 0.1) < 0.015) && y < -1.1 && y > -1.5) c = Vector{0.25, 0.2, 0.15};
  }
  return c;
}

int main(int c, char** v) {
  std::string m = v[1];
  int W = atoi(v[3]), H = atoi(v[4]);
  seconds = c > 5 ? atof(v[5]) : 0;
  // The samples count per side: the default of 3 traces nine rays per pixel.
  int S = c > 6 ? atoi(v[6]) : 3;
  std::vector<unsigned char> px(size_t(W) * H * 3);
  int N = 4;
  std::vector<std::thread> th;
  for (int k = 0; k < N; k++)
    th.emplace_back([&, k] {
      // Each thread takes every fourth row from its own start, so no two write the same pixel and
      // no lock is needed.
      for (int y = k; y < H; y += N)
        for (int x = 0; x < W; x++) {
          Vector s{0, 0, 0};
          for (int j = 0; j < S; j++)
            for (int i = 0; i < S; i++) {
              // Centres of an S by S grid within the pixel; for 3 they are at 1/6, 1/2 and 5/6.
              double u = (x + (i + 0.5) / S) / W, w = (y + (j + 0.5) / S) / H;
              Vector d;
              if (m[0] == 'h') {
                // From -1 to 1 across a face, which makes each one a view of 90 degrees. The signs
                // below let neighbouring faces meet: the bottom edge of the upper face is the top
                // edge of the front one.
                double a = 2 * u - 1, b = 1 - 2 * w;
                switch (m.back()) {
                  case 'f':
                    d = {a, 1, b};
                    break;
                  case 'b':
                    d = {-a, -1, b};
                    break;
                  case 'r':
                    d = {1, -a, b};
                    break;
                  case 'l':
                    d = {-1, a, b};
                    break;
                  case 'u':
                    d = {a, -b, 1};
                    break;
                  default:
                    d = {a, b, -1};
                }
                d = unit(d);
              } else {
                // A full turn across the width and half a turn down the height, with straight
                // ahead in the middle of the picture.
                double az = (u - 0.5) * 2 * M_PI, el = (0.5 - w) * M_PI;
                d = {std::cos(el) * std::sin(az), std::cos(el) * std::cos(az), std::sin(el)};
              }
              Vector q = m[0] == 'h' ? hall(d) : m[0] == 't' ? terrace(d) : balloons(d);
              // Leaves values up to 0.8 alone and bends the rest towards 1, so 1.6 becomes about
              // 0.98. Done for each ray before averaging, or a single very bright one would
              // outweigh its pixel.
              auto tm = [](double a) {
                a = std::max(0., a);
                return a < 0.8 ? a : 0.8 + 0.2 * (1 - std::exp(-(a - 0.8) * 3));
              };
              s = s + Vector{tm(q.x), tm(q.y), tm(q.z)};
            }
          s = s * (1.0 / (S * S));
          auto o = &px[(size_t(y) * W + x) * 3];
          // Brightens the middle tones a little: 0.5 becomes 139. The average is within 0..1, so
          // the result fits a byte.
          o[0] = 255 * std::pow(s.x, 1 / 1.15);
          o[1] = 255 * std::pow(s.y, 1 / 1.15);
          o[2] = 255 * std::pow(s.z, 1 / 1.15);
        }
    });
  // The picture is complete only once all threads have ended, so this precedes the writing.
  for (auto& t : th) t.join();
  FILE* f = fopen(v[2], "wb");
  fprintf(f, "P6 %d %d 255\n", W, H);
  fwrite(px.data(), 1, px.size(), f);
  fclose(f);
}
