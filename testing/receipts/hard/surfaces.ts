/** GLSL code for the surfaces on which a receipt can lie. It returns the color at position `p`. */
export const surfaces = {
  /** A white surface, which has almost the same brightness as paper. */
  white: `
    return vec3(0.64, 0.63, 0.6) * (0.97 + 0.06 * cloud(p / 40.0)) - 0.02 * speck(p * 3.0);`,

  wood: `
    vec2 board = vec2(p.x / 90.0, p.y);
    float number = floor(board.x);
    float rings = cloud(vec2(p.x / 7.0, p.y / 160.0) + number * 17.0);
    float pores = speck(vec2(p.x * 2.5, p.y / 9.0));
    vec3 color = mix(vec3(0.17, 0.075, 0.03), vec3(0.42, 0.23, 0.11), fract(rings * 3.0) * 0.5 + rings * 0.5);
    float gap = abs(fract(board.x) - 0.5) * 90.0;
    return color * (0.9 + 0.2 * hash(vec2(number))) * (1.0 - 0.35 * pores * pores) * smoothstep(45.0, 44.0, gap);`,

  /** Glossy tiles with dark gaps. */
  tiles: `
    vec2 tile = p / 62.0;
    vec2 from = abs(fract(tile) - 0.5) * 62.0;
    float joint = smoothstep(29.2, 29.9, max(from.x, from.y) + 0.5 * (cloud(p / 3.0) - 0.5));
    float marbled = smoothstep(0.35, 0.75, cloud(p / 28.0 + 40.0 * hash(floor(tile))));
    vec3 glaze = mix(vec3(0.56, 0.51, 0.42), vec3(0.4, 0.34, 0.26), marbled) * (0.92 + 0.12 * hash(floor(tile) + 3.0));
    return mix(glaze, vec3(0.07, 0.06, 0.05) * (0.6 + cloud(p)), joint);`,

  /** A tablecloth with a red and white check pattern. */
  cloth: `
    p += 3.0 * vec2(cloud(p / 60.0), cloud(p / 60.0 + 9.0));
    vec2 stripes = smoothstep(-0.04, 0.04, sin(p * 6.2832 / 26.0));
    vec2 thread = sin(p * 6.2832 / 0.9);
    float over = step(0.0, thread.x * thread.y);
    float red = mix(stripes.x, stripes.y, 0.5 + (over - 0.5) * 0.5);
    float folds = 0.85 + 0.3 * cloud(p / vec2(35.0, 120.0));
    return mix(vec3(0.66, 0.63, 0.57), vec3(0.42, 0.035, 0.04), red) * folds * (0.86 + 0.14 * abs(thread.x * thread.y));`,
};
