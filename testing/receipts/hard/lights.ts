/** GLSL code for different kinds of light. It returns the color of the light at point `p` of the photo. */
export const lights = {
  /** Daylight from a window on one side of the photo. */
  day: `return vec3(1.0, 0.98, 0.94) * (0.92 - 0.22 * p.x - 0.12 * p.y);`,

  /** A warm lamp near the receipt, in a dark room. */
  lamp: `
    float away = length(p - vec2(-0.28, -0.3));
    return vec3(1.0, 0.74, 0.44) * (0.1 + 1.15 / (1.0 + 7.0 * away * away));`,

  /** Light from two ceiling lamps. The phone and the hands cast shadows. */
  phone: `
    float first = shade(phoneAndHands(p - vec2(0.06, 0.1)), 0.035);
    float second = shade(phoneAndHands(p - vec2(0.15, 0.17)), 0.06);
    return vec3(0.95, 0.97, 1.0) * (1.0 - 0.4 * first - 0.33 * second);`,

  /** The shadow of a hand covers part of the receipt. */
  hand: `
    vec2 q = turned(p - vec2(0.16, 0.16), -0.35);
    float hand = min(rod(q, vec2(0.22, 0.0), vec2(0.3, 0.02), 0.15), rod(q, vec2(0.3, 0.0), vec2(1.5, 0.0), 0.12));
    for (float n = 0.0; n < 4.0; n++)
      hand = min(hand, rod(q, vec2(0.2, n * 0.07 - 0.1), vec2(-0.16 - 0.03 * n * (3.0 - n), n * 0.1 - 0.16), 0.037));
    hand = min(hand, rod(q, vec2(0.2, 0.1), vec2(0.02, 0.28), 0.042));
    return vec3(1.0 - 0.42 * shade(hand, 0.02) - 0.15 * shade(hand - 0.03, 0.07));`,

  /** Half of the receipt is in the sun, the other half in a dark shadow. */
  sun: `
    float edge = dot(p, vec2(0.45, 0.9)) - 0.02;
    return mix(vec3(1.12, 1.06, 0.95), vec3(0.3, 0.34, 0.41), shade(-edge, 0.006));`,
};
