// Traces the lighthouse from one side to the standard output:  turning VIEW VIEWS NIGHT WIDTH
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>
struct Vector {
  double x, y, z;
};

Vector operator+(Vector a, Vector b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
Vector operator-(Vector a, Vector b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
Vector operator*(Vector a, double s) { return {a.x * s, a.y * s, a.z * s}; }
Vector mul(Vector a, Vector b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
double dot(Vector a, Vector b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
double length(Vector a) { return std::sqrt(dot(a, a)); }
Vector unit(Vector a) { return a * (1 / length(a)); }
Vector mix(Vector a, Vector b, double t) { return a * (1 - t) + b * t; }
double within(double v, double a = 0, double b = 1) { return std::min(b, std::max(a, v)); }
double smooth(double a, double b, double x) {
  x = within((x - a) / (b - a));
  return x * x * (3 - 2 * x);
}

Vector cross(Vector a, Vector b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
double chance(int x, int y, int z) {
  unsigned n = x * 73856093u ^ y * 19349663u ^ z * 83492791u;
  n = (n << 13) ^ n;
  return ((n * (n * n * 15731u + 789221u) + 1376312589u) & 0x7fffffff) / 2147483648.0;
}

double noise(Vector p) {
  int x = floor(p.x), y = floor(p.y), z = floor(p.z);
  double a = p.x - x, b = p.y - y, c = p.z - z;
  a = a * a * (3 - 2 * a);
  b = b * b * (3 - 2 * b);
  c = c * c * (3 - 2 * c);
  auto L = [](double u, double v, double t) { return u + (v - u) * t; };
  return L(L(L(chance(x, y, z), chance(x + 1, y, z), a), L(chance(x, y + 1, z), chance(x + 1, y + 1, z), a), b),
           L(L(chance(x, y, z + 1), chance(x + 1, y, z + 1), a),
             L(chance(x, y + 1, z + 1), chance(x + 1, y + 1, z + 1), a), b),
           c);
}

double clouds(Vector p) { return noise(p) * .55 + noise(p * 2.1) * .28 + noise(p * 4.3) * .17; }
double box(Vector p, Vector b) {
  Vector q{std::fabs(p.x) - b.x, std::fabs(p.y) - b.y, std::fabs(p.z) - b.z};
  Vector m{std::max(q.x, 0.), std::max(q.y, 0.), std::max(q.z, 0.)};
  return length(m) + std::min(std::max(q.x, std::max(q.y, q.z)), 0.);
}

double cylinder(Vector p, double r, double hh) {
  double a = std::hypot(p.x, p.z) - r, b = std::fabs(p.y) - hh;
  return std::min(std::max(a, b), 0.) + std::hypot(std::max(a, 0.), std::max(b, 0.));
}
bool night;
enum { SEA, ROCK, TOWER, WHITE, GLASS, ROOF, HOUSE, HROOF, RAIL };
double distanceTo(Vector p, int& m) {
  double d = 1e9;
  auto put = [&](double v, int k) {
    if (v < d) {
      d = v;
      m = k;
    }
  };
  Vector q{p.x / 1.9, (p.y + .55) / .8, p.z / 1.5};
  double isl = (length(q) - 1) * .75 - .28 * (clouds(p * 2.2) - .5);
  put(isl * .8, ROCK);
  double ty = within(p.y, 0, 2.6);
  double r = .42 - .16 * ty / 2.6;
  put(std::max(std::hypot(p.x, p.z) - r, std::fabs(p.y - 1.3) - 1.35) * .95, TOWER);
  put(cylinder(p - Vector{0, 2.68, 0}, .40, .045) - .01, WHITE);
  put(cylinder(p - Vector{0, 2.95, 0}, .19, .22), GLASS);
  {
    double a = std::atan2(p.z, p.x);
    double s = M_PI / 8;
    a = std::fmod(a + 8 * M_PI, s) - s / 2;
    double R = std::hypot(p.x, p.z);
    Vector w{R * std::cos(a) - .38, p.y - 2.83, R * std::sin(a)};
    put(cylinder(w, .008, .11), RAIL);
    Vector t{std::hypot(p.x, p.z) - .38, p.y - 2.94, 0};
    put(std::hypot(t.x, t.y) - .011, RAIL);
  }
  {
    Vector t = p - Vector{0, 3.17, 0};
    double R = std::hypot(t.x, t.z);
    put(std::max((R - .27 + t.y * 1.05) * .69, -t.y), ROOF);
    put(length(p - Vector{0, 3.46, 0}) - .035, RAIL);
  }
  Vector b = p - Vector{-.95, .34, .2};
  put(box(b, {.34, .22, .26}), HOUSE);
  {
    Vector t = b - Vector{0, .22, 0};
    put(std::max({(std::fabs(t.z) * .75 + t.y - .26) * .78, std::fabs(t.x) - .38, -t.y - .02}), HROOF);
    put(box(b - Vector{.2, .45, 0}, {.045, .14, .045}), HOUSE);
  }
  put(p.y + .12 + .012 * std::sin(p.x * 7 + p.z * 4) + .008 * std::sin(p.z * 13 - p.x * 3), SEA);
  return d;
}

Vector normalAt(Vector p) {
  int m;
  double e = .0012;
  return unit({distanceTo({p.x + e, p.y, p.z}, m) - distanceTo({p.x - e, p.y, p.z}, m),
               distanceTo({p.x, p.y + e, p.z}, m) - distanceTo({p.x, p.y - e, p.z}, m),
               distanceTo({p.x, p.y, p.z + e}, m) - distanceTo({p.x, p.y, p.z - e}, m)});
}

double shadow(Vector p, Vector l) {
  double t = .03, s = 1;
  int m;
  for (int i = 0; i < 28 && t < 6; i++) {
    double d = distanceTo(p + l * t, m);
    if (d < .001) return 0;
    s = std::min(s, 12 * d / t);
    t += within(d, .03, .4);
  }
  return s;
}

Vector sky(Vector d, double phi) {
  double y = within(d.y * 1.6 + .15);
  if (night) {
    Vector c = mix({.10, .16, .30}, {.015, .03, .10}, y);
    double az = std::atan2(d.z, d.x) * 40, el = d.y * 40;
    int X = floor(az), Y = floor(el);
    double s = chance(X, Y, 7);
    if (s > .9 && d.y > .03) {
      double dx = az - X - .2 - .6 * chance(X, Y, 1), dy = el - Y - .2 - .6 * chance(X, Y, 2);
      c = c + Vector{.8, .85, 1} * (std::exp(-(dx * dx + dy * dy) * 900) * (s - .9) * 11);
    }
    return c;
  }
  Vector c = mix({.96, .87, .74}, {.36, .62, .82}, smooth(0, .75, y));
  double cloud = clouds({d.x * 3 / (d.y + .4), d.z * 3 / (d.y + .4), 2});
  return mix(c, {1, .98, .95}, smooth(.52, .75, cloud) * .55 * smooth(.02, .25, d.y));
}

Vector shade(Vector o, Vector d, double phi, int depth) {
  Vector L = unit({.65, .62, -.45});
  Vector lamp{0, 2.95, 0};
  double t = 0;
  int m = -1;
  bool hit = false;
  for (int i = 0; i < 140 && t < 26; i++) {
    double s = distanceTo(o + d * t, m);
    if (s < .0008 * (1 + t)) {
      hit = true;
      break;
    }
    t += s;
  }
  Vector s = sky(d, phi), c = s;
  if (hit) {
    Vector p = o + d * t, n = normalAt(p);
    Vector a{.5, .5, .5};
    double spec = 0, glow = 0;
    double ang = std::atan2(p.z, p.x);
    if (m == ROCK) {
      double g = clouds(p * 5);
      a = mix({.42, .38, .34}, {.62, .56, .48}, g);
      double green = smooth(.55, .85, n.y) * smooth(.08, .25, p.y);
      a = mix(a, mix({.28, .42, .2}, {.45, .55, .27}, g), green);
      a = a * (.55 + .45 * smooth(-.12, .06, p.y));
    }
    if (m == TOWER) {
      double st = std::fmod(p.y / .86 + ang / (2 * M_PI) + 8, 1.0);
      double e = smooth(0, .02, st) * (1 - smooth(.5, .52, st));
      a = mix({.95, .93, .88}, {.80, .20, .17}, e);
      auto win = [&](double wa, double wy) {
        double da = std::remainder(ang - wa, 2 * M_PI) * std::hypot(p.x, p.z);
        return std::fabs(da) < .045 && std::fabs(p.y - wy) < .085;
      };
      if (win(.4, 1.0) || win(2.5, 1.55) || win(4.6, 2.1)) {
        a = {.14, .19, .26};
        glow = night ? .9 : 0;
      }
      double da = std::remainder(ang + .5, 2 * M_PI) * std::hypot(p.x, p.z);
      if (std::fabs(da) < .10 && p.y < .62 && p.y > .2) a = {.20, .36, .44};
    }
    if (m == WHITE) a = {.93, .92, .9};
    if (m == RAIL) a = {.20, .22, .26};
    if (m == ROOF) {
      a = {.72, .17, .15};
      spec = .3;
    }
    if (m == GLASS) {
      double f = std::fmod(ang * 8 / (2 * M_PI) + 16, 1.0);
      if (f < .08 || std::fabs(p.y - 2.95) > .2)
        a = {.2, .22, .26};
      else {
        a = {.98, .86, .55};
        glow = night ? 1.6 : .35;
        spec = .6;
      }
    }
    if (m == HOUSE) {
      a = {.93, .9, .83};
      Vector b = p - Vector{-.95, .34, .2};
      bool w = std::fabs(std::fabs(b.x) - .16) < .055 && std::fabs(b.y + .01) < .07 && std::fabs(n.z) > .9;
      bool w2 = std::fabs(b.z) < .06 && std::fabs(b.y) < .07 && n.x < -.9;
      if (w || w2) {
        a = {.16, .22, .3};
        glow = night ? 1 : 0;
      }
    }
    if (m == HROOF) {
      a = mix({.30, .34, .40}, {.38, .42, .48}, std::fmod(std::fabs(p.y * 22), 1.) > .5);
    }
    if (m == SEA) {
      double r = std::hypot(p.x / 1.9, p.z / 1.5);
      Vector deep = night ? Vector{.02, .06, .12} : Vector{.07, .36, .46},
             sh = night ? Vector{.05, .13, .2} : Vector{.25, .62, .62};
      a = mix(sh, deep, smooth(.9, 1.9, r));
      double foam = smooth(.06, .0, std::fabs(r - .98 - .08 * (clouds(p * 3) - .5))) * .8;
      Vector nn = unit({n.x * 1.2, 1, n.z * 1.2});
      Vector rd = d - nn * (2 * dot(d, nn));
      rd.y = std::fabs(rd.y);
      Vector refl = depth ? sky(rd, phi) : shade(p + Vector{0, .03, 0}, rd, phi, 1);
      double fr = .08 + .7 * std::pow(1 - within(-dot(d, nn)), 4);
      c = mix(a * (night ? .8 : 1), refl, within(fr));
      c = mix(c, night ? Vector{.25, .32, .42} : Vector{.95, .97, .96}, foam);
      if (!night) {
        double sp = std::pow(within(dot(rd, L)), 120);
        c = c + Vector{1, .9, .7} * (sp * .6);
      }
      c = mix(c, s, smooth(7, 24, t));
      return c;
    }
    double ao = 1;
    {
      int k;
      double e = .12;
      ao = within(.35 + .65 * distanceTo(p + n * e, k) / e);
    }
    if (night) {
      double moon = within(dot(n, unit({-.5, .7, .4}))) * .30;
      Vector ll = lamp - p;
      double dl = length(ll);
      double fromLamp = m == GLASS ? 0 : within(dot(n, ll * (1 / dl))) * .8 / (1 + dl * dl * 1.2);
      c = mul(a, Vector{.16, .20, .32} * ao + Vector{.55, .65, .9} * moon + Vector{1, .78, .42} * fromLamp);
      c = c + Vector{1, .78, .42} * glow;
    } else {
      double df = within(dot(n, L)) * shadow(p + n * .004, L);
      c = mul(a, Vector{.42, .50, .60} * (ao * (.65 + .35 * n.y)) + Vector{1.02, .90, .72} * df +
                     Vector{.12, .1, .08} * within(-n.y));
      Vector r = d - n * (2 * dot(d, n));
      c = c + Vector{1, 1, .95} * (spec * std::pow(within(dot(r, L)), 30) * df) + Vector{.9, .7, .35} * glow * .3;
    }
    c = mix(c, s, smooth(9, 26, t));
  }
  if (night) {
    Vector w = lamp - o;
    double tc = dot(w, d);
    Vector q = o + d * tc - lamp;
    double g = .020 / (dot(q, q) + .02);
    if (!hit || tc < t + .3) c = c + Vector{1, .8, .45} * std::min(g, 1.1) * .55;
    // two beams that turn with the tower
    for (double sgn : {1., -1.}) {
      Vector b{std::cos(.9) * sgn, .02, std::sin(.9) * sgn};
      Vector cr = cross(d, b);
      double dn = length(cr);
      Vector k = lamp - o;
      double dist = std::fabs(dot(k, cr)) / dn;
      double along = dot(cross(k, d), cr) / (dn * dn);
      along = -along;
      double td = dot(cross(k, b), cr) / (dn * dn);
      if (along > .15 && (!hit || td < t))
        c = c +
            Vector{1, .86, .6} * (.34 * std::exp(-std::pow(dist / (.05 + along * .07), 2)) * std::exp(-along * .16));
    }
  }
  return c;
}

int main(int n, char** a) {
  int k = atoi(a[1]), N = atoi(a[2]);
  night = atoi(a[3]);
  int W = atoi(a[4]), H = W * 3 / 4;
  double phi = 2 * M_PI * k / N + .5;
  Vector at{0, 1.5, 0}, eye{7.4 * std::cos(phi), 2.0, 7.4 * std::sin(phi)};
  Vector f = unit(at - eye), r = unit(cross(f, {0, 1, 0})), u = cross(r, f);
  printf("P6 %d %d 255\n", W, H);
  const int S = 2;
  for (int y = 0; y < H; y++)
    for (int x = 0; x < W; x++) {
      Vector c{0, 0, 0};
      for (int i = 0; i < S * S; i++) {
        double px = (x + (i % S + .5) / S) / W * 2 - 1, py = 1 - (y + (i / S + .5) / S) / H * 2;
        Vector d = unit(f * 2.9 + r * (px * 4 / 3) + u * py);
        Vector s = shade(eye, d, phi, 0);
        c = c + Vector{s.x / (1 + .18 * s.x), s.y / (1 + .18 * s.y), s.z / (1 + .18 * s.z)} * 1.1;
      }
      c = c * (1. / (S * S));
      for (double v : {c.x, c.y, c.z}) putchar((int)(255 * std::pow(within(v), 1 / 1.25)));
    }
}
