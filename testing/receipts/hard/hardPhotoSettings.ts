import type { Scene } from './sceneShaders';

export interface Camera {
  /** Of the photo, in pixels. It is a third higher. */
  width: number;
  /** Share of the picture's height or width that the paper takes. */
  fill: number;
  /** The paper lies askew, in degrees. */
  tilted?: number;
  /** The phone leans: the far end of the paper looks narrower, in degrees. */
  leaning?: number;
  /** How far the hand moved while the picture was taken, in pixels. */
  motion?: [number, number];
  /** Of the JPEG, in percent. */
  quality?: number;
}

/** A photo as people have them: several things are wrong at once. */
export interface HardShot extends Scene {
  name: string;
  camera: Camera;
  /** It takes long: one receipt will do. */
  slow?: boolean;
}

const near: Camera = { width: 1800, fill: 0.88, tilted: 2, leaning: 6 };
const askew: Camera = { width: 1800, fill: 0.78, tilted: -7, leaning: 14 };
const messenger: Camera = { width: 960, fill: 0.9, tilted: 3, leaning: 5, quality: 45 };

export const hardShots: HardShot[] = [
  { name: 'pale on white', table: 'white', light: ['day'], paper: ['pale'], camera: near },
  { name: 'under the phone', table: 'white', light: ['day', 'phone'], camera: near },
  { name: 'under a hand', table: 'wood', light: ['day', 'hand'], paper: ['folded'], camera: askew },
  { name: 'half in the sun', table: 'tiles', light: ['sun'], camera: near },
  { name: 'on tiles', table: 'tiles', light: ['day'], camera: askew },
  { name: 'on cloth', table: 'cloth', light: ['day'], paper: ['folded'], camera: askew },
  { name: 'on another', table: 'wood', light: ['day'], another: true, camera: near },
  { name: 'held down', table: 'wood', light: ['day'], paper: ['rolled'], thumb: true, camera: near },
  { name: 'crumpled', table: 'wood', light: ['day'], paper: ['crumpled'], camera: near },
  { name: 'fading', table: 'white', light: ['day'], paper: ['fading', 'rolled'], camera: near },
  { name: 'by a lamp', table: 'wood', light: ['lamp'], paper: ['folded'], camera: askew },
  { name: 'moved', table: 'tiles', light: ['day'], camera: { ...near, motion: [9, 5] } },
  { name: 'messenger', table: 'cloth', light: ['day', 'phone'], camera: messenger },
  { name: 'crumpled on tiles', table: 'tiles', light: ['day', 'phone'], paper: ['crumpled'], camera: askew },
  {
    name: 'evening',
    table: 'cloth',
    light: ['lamp', 'hand'],
    paper: ['fading'],
    another: true,
    camera: near,
  },
  {
    name: '48 megapixels',
    table: 'tiles',
    light: ['day', 'phone'],
    camera: { ...near, width: 6000 },
    slow: true,
  },
];
