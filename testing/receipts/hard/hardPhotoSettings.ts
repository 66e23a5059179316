import type { PhotoScene } from './sceneShaders';

export interface CameraSettings {
  /** The width of the photo in pixels. The height is a third larger. */
  width: number;
  /** How much of the photo's width or height the paper fills, from 0 to 1. */
  paperShare: number;
  /** The rotation of the paper in degrees. */
  paperAngle?: number;
  /** The angle of the camera in degrees. The far end of the paper looks narrower. */
  cameraAngle?: number;
  /** Motion blur: how far the camera moved, in pixels. */
  blurVector?: [number, number];
  /** The JPEG quality in percent. */
  quality?: number;
}

/** A photo with several problems at once, as real users take them. */
export interface HardPhotoSettings extends PhotoScene {
  name: string;
  camera: CameraSettings;
  /** Rendering is slow, so only one receipt is used. */
  isSlow?: boolean;
}

const closeUp: CameraSettings = { width: 1800, paperShare: 0.88, paperAngle: 2, cameraAngle: 6 };
const tilted: CameraSettings = { width: 1800, paperShare: 0.78, paperAngle: -7, cameraAngle: 14 };
const messengerPhoto: CameraSettings = {
  width: 960,
  paperShare: 0.9,
  paperAngle: 3,
  cameraAngle: 5,
  quality: 45,
};

export const hardPhotoSettings: HardPhotoSettings[] = [
  { name: 'pale on white', table: 'white', light: ['day'], paper: ['pale'], camera: closeUp },
  { name: 'under the phone', table: 'white', light: ['day', 'phone'], camera: closeUp },
  { name: 'under a hand', table: 'wood', light: ['day', 'hand'], paper: ['folded'], camera: tilted },
  { name: 'half in the sun', table: 'tiles', light: ['sun'], camera: closeUp },
  { name: 'on tiles', table: 'tiles', light: ['day'], camera: tilted },
  { name: 'on cloth', table: 'cloth', light: ['day'], paper: ['folded'], camera: tilted },
  { name: 'on another', table: 'wood', light: ['day'], hasSecondReceipt: true, camera: closeUp },
  { name: 'held down', table: 'wood', light: ['day'], paper: ['rolled'], hasThumb: true, camera: closeUp },
  { name: 'crumpled', table: 'wood', light: ['day'], paper: ['crumpled'], camera: closeUp },
  { name: 'fading', table: 'white', light: ['day'], paper: ['fading', 'rolled'], camera: closeUp },
  { name: 'by a lamp', table: 'wood', light: ['lamp'], paper: ['folded'], camera: tilted },
  { name: 'moved', table: 'tiles', light: ['day'], camera: { ...closeUp, blurVector: [9, 5] } },
  { name: 'messenger', table: 'cloth', light: ['day', 'phone'], camera: messengerPhoto },
  { name: 'crumpled on tiles', table: 'tiles', light: ['day', 'phone'], paper: ['crumpled'], camera: tilted },
  {
    name: 'evening',
    table: 'cloth',
    light: ['lamp', 'hand'],
    paper: ['fading'],
    hasSecondReceipt: true,
    camera: closeUp,
  },
  {
    name: '48 megapixels',
    table: 'tiles',
    light: ['day', 'phone'],
    camera: { ...closeUp, width: 6000 },
    isSlow: true,
  },
];
