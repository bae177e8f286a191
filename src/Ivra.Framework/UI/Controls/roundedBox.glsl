// How far a point lies inside a box with round corners; negative outside. The point is measured from the box's centre.
float insideRoundedBox(vec2 fromCentre, vec2 halfSize, float radius)
{
    vec2 corner = abs(fromCentre) - halfSize + radius;
    return radius - length(max(corner, 0.0)) - min(max(corner.x, corner.y), 0.0);
}
