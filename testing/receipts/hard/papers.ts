/**
 * The condition of a receipt's paper, as GLSL code and values. Positions are in millimeters from the center of the
 * paper, and `end` is its lower right corner.
 */
export interface PaperState {
  /** Returns the height of the paper above the table at `p`, in millimeters. */
  height?: string;
  /** Returns how dark the print is at `p`, from 0 to 1. */
  ink?: string;
  /** The color of paper without print. */
  blank?: [number, number, number];
  /** The length of the paper that is rolled up at the top, in millimeters. */
  curl?: number;
}

export const papers = {
  plain: {
    height: 'return 0.6 * cloud(p / 40.0);',
    ink: 'return 0.93;',
    blank: [0.8, 0.79, 0.755],
    curl: 0,
  },
  /** Gray recycled paper. */
  pale: { blank: [0.65, 0.64, 0.61] },
  /** Folded twice. */
  folded: {
    height:
      'return 0.13 * abs(p.y + 0.02 * p.x + 9.0) + 0.08 * abs(p.x - 0.03 * p.y - 3.0) + cloud(p / 30.0);',
  },
  /** Many short creases, as if the receipt had been crumpled in a pocket. */
  crumpled: {
    height: `
      p += 3.0 * vec2(cloud(p / 14.0), cloud(p / 14.0 + 5.0));
      float height = 3.0 * cloud(p / 25.0);
      for (float n = 1.0; n < 19.0; n++) {
        vec2 from = p - 2.0 * end * (vec2(hash(vec2(n, 2.0)), hash(vec2(n, 3.0))) - 0.5);
        vec2 crease = turned(from, 6.2832 * hash(vec2(n, 1.0)));
        float steep = 0.75 * (hash(vec2(n, 4.0)) - 0.45);
        height += steep * max(0.0, 13.0 - abs(crease.x)) * smoothstep(40.0, 15.0, abs(crease.y));
      }
      return height;`,
  },
  /** From the end of a paper roll, so the top of the receipt rolls up. */
  rolled: { curl: 26 },
  /** Thermal paper that is faded on one side. */
  fading: { ink: 'return mix(0.9, 0.3, smoothstep(-0.6, 1.0, p.x / end.x + 0.3 * p.y / end.y));' },
} satisfies Record<string, PaperState>;
