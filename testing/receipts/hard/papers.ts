/** Describes the paper of a receipt, for example its color and creases. */
export interface PaperState {
  /** GLSL code that returns how high the paper is above the surface, in millimeters. */
  heightShaderCode?: string;
  /** GLSL code that returns how dark the printed text is, from 0 to 1. */
  inkShaderCode?: string;
  /** The color of the paper: red, green and blue from 0 to 1. */
  paperColor?: [number, number, number];
  /** How much of the paper is rolled up at the top, in millimeters. */
  rolledLengthMm?: number;
}

export const papers = {
  plain: {
    heightShaderCode: 'return 0.6 * cloud(p / 40.0);',
    inkShaderCode: 'return 0.93;',
    paperColor: [0.8, 0.79, 0.755],
    rolledLengthMm: 0,
  },
  /** Gray recycled paper. */
  pale: { paperColor: [0.65, 0.64, 0.61] },
  /** The paper was folded twice. */
  folded: {
    heightShaderCode:
      'return 0.13 * abs(p.y + 0.02 * p.x + 9.0) + 0.08 * abs(p.x - 0.03 * p.y - 3.0) + cloud(p / 30.0);',
  },
  /** The paper has many short creases, as if it had been in a pocket. */
  crumpled: {
    heightShaderCode: `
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
  /** The top of the paper is rolled up. */
  rolled: { rolledLengthMm: 26 },
  /** The print has faded on one side. */
  fading: { inkShaderCode: 'return mix(0.9, 0.3, smoothstep(-0.6, 1.0, p.x / end.x + 0.3 * p.y / end.y));' },
} satisfies Record<string, PaperState>;
