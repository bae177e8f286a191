"""Landscapes in flat layers: a sky, its light, and ridges that get darker as they come nearer."""
import dataclasses

import numpy as np
from PIL import Image


def color(text):
    return np.array([int(text[i:i + 2], 16) for i in (1, 3, 5)], dtype=np.float32) / 255


def smooth(low, high, value):
    share = np.clip((value - low) / (high - low), 0, 1)
    return share * share * (3 - 2 * share)


def noise(places, seed):
    """Smooth noise along a line, from 0 to 1."""
    values = np.random.default_rng(seed).random(4096)
    whole = np.floor(places).astype(int)
    share = smooth(0, 1, places - whole)
    return values[whole % 4096] * (1 - share) + values[(whole + 1) % 4096] * share


def hills(places, seed, octaves):
    """Heights from -1 to 1 or so. More octaves make it rougher."""
    height = np.zeros_like(places)
    for octave in range(octaves):
        height += (noise(places * 2 ** octave + 37 * octave, seed + octave) * 2 - 1) * 0.5 ** octave
    return height


def firs(places, seed):
    """The outline of a wood: one fir beside the other, none as high as the next."""
    outline = np.zeros_like(places)
    for row in range(3):
        shifted = places + row * 0.37
        tree = np.floor(shifted)
        tall = 0.45 + 0.55 * np.random.default_rng(seed + row).random(4096)[tree.astype(int) % 4096]
        outline = np.maximum(outline, tall * (1 - np.abs(shifted - tree - 0.5) * 2.4))
    return outline


@dataclasses.dataclass
class Scene:
    sky: tuple              # colours from the top down to the horizon
    sun: tuple              # place, radius and colour; lengths in heights of the picture
    far: str                # the ridges' colours, the last the nearest
    near: str
    ridges: int = 5
    horizon: float = 0.45   # where the first ridge stands, from the top
    relief: float = 0.11
    octaves: int = 7
    seed: int = 1
    stars: int = 0
    water: float = 0        # where a lake begins, from the top
    woods: bool = False


SCENES = {
    "Alps": Scene(("#3F6FB5", "#B9A9B4", "#F3D9C0"), (0.70, 0.38, 0.08, "#FFF4DC"), "#CDB0A6", "#1C2C55", seed=4),
    "Dunes": Scene(("#E5704A", "#F5A76B", "#FBD9A0"), (0.30, 0.38, 0.08, "#FFF6E0"), "#E2BB84", "#7E2A1E", octaves=2,
                   relief=0.13, seed=22),
    "Fjord": Scene(("#0E2340", "#2B6E78", "#5DB7A2"), (0.25, 0.30, 0.08, "#E8F4FF"), "#47A08F", "#06141F", seed=31,
                   stars=260, water=0.74, relief=0.15),
    "Hills": Scene(("#6FBCE4", "#CFE9E6", "#F2F4DC"), (0.62, 0.33, 0.075, "#FFFFFF"), "#C3D2A9", "#23603A", octaves=3,
                   relief=0.12, seed=40),
    "Coast": Scene(("#2F7EB0", "#9AD0D8", "#F6E9C9"), (0.76, 0.34, 0.07, "#FFFBE8"), "#8FBFBE", "#13424F", octaves=5,
                   ridges=4, seed=53, water=0.66),
    "Forest": Scene(("#8FC1B5", "#D6E4C8", "#F4EFD2"), (0.34, 0.30, 0.07, "#FFFDF0"), "#A9C4A2", "#0F3329", seed=61,
                    woods=True, ridges=6),
    "Glacier": Scene(("#27508C", "#86B4DA", "#EAF3F8"), (0.30, 0.26, 0.06, "#FFFFFF"), "#D6E6F0", "#2A5A86", relief=0.17,
                     seed=71, ridges=5),
    "Lagoon": Scene(("#3B2C63", "#C0607C", "#FBB98A"), (0.52, 0.30, 0.08, "#FFE9C4"), "#A45A7C", "#1D1638", octaves=4,
                    ridges=4, seed=82, water=0.62),
    "Vineyard": Scene(("#F0A35E", "#F8D39B", "#FDF0CF"), (0.72, 0.30, 0.07, "#FFFFFF"), "#D8C07C", "#4F4A1E", octaves=3,
                      seed=90),
}


def draw(scene, width, height, move=0.0):
    """`move` takes the onlooker along: near ridges pass by quicker than far ones."""
    across = (np.arange(width, dtype=np.float32) / height)[None, :]
    down = (np.arange(height, dtype=np.float32) / height)[:, None]
    middle = scene.horizon + scene.relief
    stops = np.linspace(0, middle, len(scene.sky))
    tones = [color(each) for each in scene.sky]
    picture = np.stack([np.interp(down[:, 0], stops, [tone[i] for tone in tones]) for i in range(3)], -1)
    picture = np.repeat(picture[:, None, :].astype(np.float32), width, axis=1)

    random = np.random.default_rng(scene.seed)
    for _ in range(scene.stars):
        x, y, light = random.integers(width), random.random() ** 1.6 * scene.horizon, random.random()
        size = 1 + (light > 0.8) * (height > 900)
        row = int(y * height)
        picture[row:row + size, x:x + size] += (0.25 + 0.6 * light) * (1 - y / scene.horizon)

    x, y, radius, light = scene.sun
    light = color(light)
    away = np.hypot(across - x * width / height, down - y)
    glow = np.exp(-away / (radius * 3.2))[..., None] * 0.55
    picture += (light - picture) * glow
    disc = smooth(radius + 0.7 / height, radius - 0.7 / height, away)[..., None]
    picture += (light - picture) * disc

    for i in range(scene.ridges):
        share = i / (scene.ridges - 1)
        tone = color(scene.far) * (1 - share) + color(scene.near) * share
        places = across[0] * (1.6 + share) + scene.seed * 3 + i * 11 + move * (0.1 + share)
        top = scene.horizon + share * (0.92 - scene.horizon) - scene.relief * hills(places, scene.seed + i * 7, scene.octaves)
        if scene.woods and i > 1:
            top = top - (0.03 + 0.07 * share) * firs(places * (34 - 16 * share), scene.seed + i)
        first = max(0, int(top.min() * height) - 1)
        depth = (down[first:] - top)[..., None]
        cover = np.clip(depth * height + 0.5, 0, 1)
        haze = 0.34 * (1 - share * 0.7) * smooth(0, 0.2, depth)
        picture[first:] += (tone + (tones[-1] - tone) * haze - picture[first:]) * cover

    if scene.water:
        shore = int(scene.water * height)
        depth = np.arange(height - shore)
        wave = np.sin(depth * 0.9 + move * 9) * 1.2 + np.sin(depth * 0.23 - move * 5) * 2.5
        rows = np.clip(shore - 1 - depth * 0.9 + wave, 0, shore - 1).astype(int)
        mirrored = picture[rows]
        dim = (0.80 - 0.30 * depth / len(depth))[:, None, None]
        picture[shore:] = mirrored * dim + color(scene.near) * (1 - dim)
        picture[shore:shore + 2] = picture[shore:shore + 2] * 0.5 + tones[-1] * 0.5
    return Image.fromarray((np.clip(picture, 0, 1) * 255).astype(np.uint8))


def landscape(name, width, height, move=0.0):
    """Drawn twice as large, so that its edges are smooth."""
    return draw(SCENES[name], width * 2, height * 2, move).resize((width, height), Image.Resampling.LANCZOS)
