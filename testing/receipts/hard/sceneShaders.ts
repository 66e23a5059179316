/*
 * Builds the two WebGL shaders that draw a receipt scene, by inserting GLSL snippets for the
 * surface, lights and paper into a fixed frame. The vertex shader maps photo pixels back to
 * millimeters on the paper with the inverted photo matrix. The fragment shader draws the surface,
 * second receipt, shadow, paper and thumb in that order, then applies the lights, gamma and noise.
 * The snippets read their position from `p` and call shared helper functions, so the helpers have
 * to come first in the shader.
 */
import { lights } from './lights';
import { type PaperState, papers } from './papers';
import { surfaces } from './surfaces';

/** Describes what a photo shows. */
export interface PhotoScene {
  surface: keyof typeof surfaces;
  /**
   * The colors of the listed lights are multiplied with each other. An empty list leaves the color
   * of the scene as it is.
   */
  light: (keyof typeof lights)[];
  /**
   * Later papers override the fields of earlier ones, so two papers that both set a height don't
   * add up.
   */
  paper?: (keyof typeof papers)[];
  /** Whether there is a second receipt under the first one. */
  hasSecondReceipt?: boolean;
  /** Whether a thumb covers a corner of the receipt. */
  hasThumb?: boolean;
}

/** The radius of the rolled-up part of the paper, in millimeters. */
const rollRadiusMm = 17;

/** Returns how much of the paper is hidden because it is rolled up, in millimeters. */
export const getHiddenLengthMm = ({ paper }: PhotoScene) => {
  const { rolledLengthMm } = mergePaperStates(paper);
  // Paper rolled around this radius reaches only radius * sin(length / radius) along the surface,
  // and the rest is hidden. For 26 mm that is 26 - 17 * sin(1.53), about 9.0 mm, and for 0 it is
  // 0. `beyondCurl` in the fragment shader ends the paper at the same place, so both formulas have
  // to change together.
  return rolledLengthMm - rollRadiusMm * Math.sin(rolledLengthMm / rollRadiusMm);
};

/**
 * Starting from `plain`, which sets all four fields, ensures that none is undefined. Merging into
 * a new object keeps the shared `papers.plain` unchanged.
 */
const mergePaperStates = (paper: PhotoScene['paper'] = []): Required<PaperState> =>
  Object.assign({}, papers.plain, ...paper.map((name) => papers[name]));

/** The GLSL program that calculates positions in the photo. */
export const vertexShader = `#version 300 es
  uniform mat3 toPhoto;
  uniform vec2 size;
  uniform float top, rows;
  out vec3 place;
  out vec2 seen;
  void main() {
    vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1);
    vec2 pixel = vec2(corner.x * size.x, top + rows * corner.y) - size / 2.0;
    seen = pixel / min(size.x, size.y);
    place = inverse(toPhoto) * vec3(pixel, 1.0);
    gl_Position = vec4(corner.x * 2.0 - 1.0, 1.0 - corner.y * 2.0, 0.0, 1.0);
  }`;

/**
 * `rod` and `box` return a distance that is negative inside the shape, so `min` joins two shapes
 * and `max` intersects them. `hash` is constant within a cell of size 1, and `speck` blends the
 * hashes at the four corners of a cell. The weights in `cloud` add up to 1, which keeps its result
 * between 0 and 1.
 */
const shaderFunctions = `
  float hash(vec2 p) {
    uvec2 n = uvec2(ivec2(floor(p))) * uvec2(1597334673u, 3812015801u);
    uint mixed = (n.x ^ n.y) * 1597334673u;
    return float((mixed ^ (mixed >> 16)) & 0xffffu) / 65535.0;
  }
  float speck(vec2 p) {
    vec2 f = fract(p);
    f *= f * (3.0 - 2.0 * f);
    return mix(mix(hash(p), hash(p + vec2(1, 0)), f.x), mix(hash(p + vec2(0, 1)), hash(p + vec2(1, 1)), f.x), f.y);
  }
  float cloud(vec2 p) { return 0.53 * speck(p) + 0.27 * speck(p * 2.1 + 7.0) + 0.13 * speck(p * 4.3) + 0.07 * speck(p * 9.1); }
  vec2 turned(vec2 p, float by) { return mat2(cos(by), sin(by), -sin(by), cos(by)) * p; }
  float rod(vec2 p, vec2 a, vec2 b, float thick) {
    vec2 along = b - a;
    return length(p - a - along * clamp(dot(p - a, along) / dot(along, along), 0.0, 1.0)) - thick;
  }
  float box(vec2 p, vec2 end) {
    vec2 from = abs(p) - end;
    return length(max(from, 0.0)) + min(max(from.x, from.y), 0.0);
  }
  float shade(float outside, float soft) { return smoothstep(soft, -soft, outside); }
  float phoneAndHands(vec2 p) {
    float phone = box(p, vec2(0.2, 0.4)) - 0.03;
    return min(phone, min(rod(p, vec2(0.24, 0.12), vec2(0.7, 0.9), 0.1), rod(p, vec2(0.2, 0.0), vec2(0.27, 0.2), 0.06)));
  }`;

/** Returns the GLSL program that calculates the color of each pixel. */
export function buildFragmentShader({
  surface,
  light,
  paper,
  hasSecondReceipt,
  hasThumb,
}: PhotoScene): string {
  // `toFixed(1)` below writes 26 as 26.0, because GLSL ES doesn't convert an integer to a float
  // constant. The color needs no such step: the array becomes three numbers separated by commas,
  // which fit into `vec3()`.
  const { heightShaderCode, inkShaderCode, paperColor, rolledLengthMm } = mergePaperStates(paper);
  // `#version` has to be the very first text of the shader. In `scene`, `at` is a position on the
  // surface and `on` is the matching position on the unrolled paper, which `asin` recovers from
  // the roll. Within 0.2 mm of the paper's edge, both the background and the paper are calculated,
  // so that they can be blended there.
  return `#version 300 es
  precision highp float;
  precision highp int;
  in vec3 place;
  in vec2 seen;
  uniform sampler2D print, otherPrint;
  uniform vec2 size, end, otherEnd;
  out vec4 color;
  const float CURL = ${rolledLengthMm.toFixed(1)}, TUBE = ${rollRadiusMm.toFixed(1)};
  ${shaderFunctions}
  vec3 tableAt(vec2 p) { ${surfaces[surface]} }
  ${light.map((name, index) => `vec3 light${index}(vec2 p) { ${lights[name]} }`).join('\n')}
  float heightAt(vec2 p) { ${heightShaderCode} }
  float inkAt(vec2 p) { ${inkShaderCode} }

  // A receipt printer prints eight dots per millimeter. Some dots are lighter, and their edges are soft.
  float burnt(sampler2D print, vec2 spot, vec2 end) {
    float dark = 1.0 - textureLod(print, (spot + 0.5) / 8.0 / end / 2.0 + 0.5, 0.0).r;
    return smoothstep(0.35, 0.65, dark) * (0.72 + 0.28 * hash(spot)) * (0.85 + 0.15 * hash(spot.xx + 5.0));
  }
  vec3 sheet(sampler2D print, vec2 p, vec2 end) {
    vec2 dots = p * 8.0 - 0.5;
    vec2 f = smoothstep(0.0, 1.0, fract(dots));
    dots = floor(dots);
    float ink = mix(
      mix(burnt(print, dots, end), burnt(print, dots + vec2(1, 0), end), f.x),
      mix(burnt(print, dots + vec2(0, 1), end), burnt(print, dots + vec2(1, 1), end), f.x), f.y);
    return vec3(${paperColor}) * (1.0 - inkAt(p) * ink) * (0.97 + 0.06 * cloud(p * 3.0));
  }

  vec3 scene(vec2 at) {
    // The end of the paper is rolled up. The closer to the edge, the steeper the paper, so its print looks compressed.
    float rise = CURL - end.y - at.y;
    bool isUp = CURL > 0.0 && rise > 0.0;
    vec2 on = isUp ? vec2(at.x, CURL - end.y - TUBE * asin(min(rise / TUBE, 1.0))) : at;
    float height = heightAt(on);
    vec2 slope = (vec2(heightAt(on + vec2(0.4, 0)), heightAt(on + vec2(0, 0.4))) - height) / 0.4;
    if (isUp) slope.y -= rise / sqrt(max(TUBE * TUBE - rise * rise, 1.0));
    // Higher parts of the paper are closer to the camera and look larger.
    on *= 1.0 - height / 260.0;
    float beyondCurl = CURL > 0.0 ? rise - TUBE * sin(CURL / TUBE) : -1e3;
    float outside = max(box(on, end), beyondCurl);

    vec3 seen = vec3(0);
    if (outside > -0.2) {
      seen = tableAt(turned(at, 0.21) + 500.0);
      ${hasSecondReceipt ? secondReceiptCode : ''}
      float shadow = max(box(at - vec2(1.2, 1.5) * (1.0 + 0.3 * height), end - 0.5), beyondCurl);
      seen *= 1.0 - 0.5 * shade(shadow, 2.0 + 0.5 * height);
    }
    if (outside < 0.2) {
      vec3 normal = normalize(vec3(-slope, 1.0));
      float lit = 0.35 + 0.77 * max(0.0, dot(normal, normalize(vec3(-0.45, -0.35, 0.9))));
      seen = mix(seen, sheet(print, on, end) * lit, shade(outside, 0.12));
    }
    ${hasThumb ? thumbCode : ''}
    return seen;
  }

  void main() {
    vec3 light = scene(place.xy / place.z);
    ${light.map((_, index) => `light *= light${index}(seen);`).join(' ')}
    light *= 1.0 - 0.25 * dot(seen, seen);
    vec3 photo = pow(clamp(light, 0.0, 1.0), vec3(1.0 / 2.2));
    vec2 pixel = seen * min(size.x, size.y) + 9000.0;
    vec3 noise = vec3(hash(pixel), hash(pixel + 71.0), hash(pixel + 133.0)) + hash(pixel / 2.0 + 9.0) * 1.5 - 1.25;
    color = vec4(photo + noise * 0.035 * (1.3 - photo), 1.0);
  }`;
}

/**
 * Runs inside `scene`, where `seen` is the color so far and hides the shader input of the same
 * name. It is inserted before the shadow and paper of the first receipt, so both cover this one.
 * `across` is the position in the second receipt's own millimeters: its center is moved right and
 * up, and it is turned by about 14 degrees.
 */
const secondReceiptCode = `
    vec2 across = turned(at - vec2(end.x * 1.15, -end.y * 0.25), -0.24);
    seen *= 1.0 - 0.45 * shade(box(across - vec2(1.0, 1.3), otherEnd), 1.8);
    seen = mix(seen, sheet(otherPrint, across, otherEnd), shade(box(across, otherEnd), 0.12));`;

/**
 * The thumb is a rod with a radius of 9.5 mm, which reaches from outside the lower left corner to
 * a tip just inside it. It comes last in `scene`, so it covers the paper. `bulge` follows a half
 * circle: it is 1 on the axis, where `finger` is -9.5, sqrt(0.5 * 1.5) = 0.87 halfway out, and 0
 * at the edge.
 */
const thumbCode = `
    vec2 tip = vec2(-end.x + 7.0, end.y - 6.0);
    vec2 hand = tip + vec2(-60.0, 52.0);
    seen *= 1.0 - 0.5 * shade(rod(at - vec2(1.5, 2.0), tip, hand, 9.5), 3.0);
    float finger = rod(at, tip, hand, 9.5);
    float bulge = sqrt(clamp(-finger / 9.5 * (2.0 + finger / 9.5), 0.0, 1.0));
    vec2 nail = turned(at - tip - vec2(1.5, -1.5), 0.72) / vec2(7.0, 5.2);
    vec3 skin = vec3(0.5, 0.27, 0.17) * (0.45 + 0.6 * bulge) * (0.94 + 0.1 * cloud(at * 1.5));
    skin = mix(skin, vec3(0.62, 0.38, 0.28) * (0.6 + 0.45 * bulge), shade(length(nail) - 1.0, 0.08));
    seen = mix(seen, skin, shade(finger, 0.25));`;
