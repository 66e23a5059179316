/** What has happened to a sheet. Places are in millimetres from its middle; `end` is its lower right corner. */
export interface PaperTrait {
  /** How high the sheet stands off the table at `p`. */
  height?: string;
  /** How much of the print is left at `p`. */
  ink?: string;
  /** The colour of blank paper, as light it gives back. */
  blank?: [number, number, number];
  /** How far its upper end curls up. */
  curl?: number;
}

export const papers = {
  plain: {
    height: 'return 0.6 * cloud(p / 40.0);',
    ink: 'return 0.93;',
    blank: [0.8, 0.79, 0.755],
    curl: 0,
  },
  /** Cheap grey paper. */
  pale: { blank: [0.65, 0.64, 0.61] },
  /** Folded twice to fit a wallet. */
  folded: {
    height:
      'return 0.13 * abs(p.y + 0.02 * p.x + 9.0) + 0.08 * abs(p.x - 0.03 * p.y - 3.0) + cloud(p / 30.0);',
  },
  /** It was a ball in somebody's pocket: facets between many short creases. */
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
  /** The last metre of the till's roll: its end won't lie flat. */
  rolled: { curl: 26 },
  /** Thermal print that lay in the sun with one side. */
  fading: { ink: 'return mix(0.9, 0.3, smoothstep(-0.6, 1.0, p.x / end.x + 0.3 * p.y / end.y));' },
} satisfies Record<string, PaperTrait>;
