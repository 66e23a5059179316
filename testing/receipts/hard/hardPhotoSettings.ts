import type { PhotoScene } from './sceneShaders';

export interface CameraSettings {
  /** The width of the photo in pixels. The height is a third larger. */
  width: number;
  /** How much of the photo the paper fills, from 0 to 1. */
  paperFillRatio: number;
  /** The rotation of the paper in degrees. */
  paperAngle?: number;
  /** How far the camera is tilted, in degrees. */
  cameraAngle?: number;
  /** How far the camera moves during the photo, in pixels. This blurs the photo. */
  blurVector?: [number, number];
  /** The JPEG quality in percent. */
  quality?: number;
}

/** The settings for a photo with several problems at once. */
export interface HardPhotoSettings extends PhotoScene {
  name: string;
  camera: CameraSettings;
  /** Whether this photo takes very long to render. */
  isSlow?: boolean;
}

const closeUpCamera: CameraSettings = { width: 1800, paperFillRatio: 0.88, paperAngle: 2, cameraAngle: 6 };
const tiltedCamera: CameraSettings = { width: 1800, paperFillRatio: 0.78, paperAngle: -7, cameraAngle: 14 };
const messengerCamera: CameraSettings = {
  width: 960,
  paperFillRatio: 0.9,
  paperAngle: 3,
  cameraAngle: 5,
  quality: 45,
};

export const hardPhotoSettings: HardPhotoSettings[] = [
  { name: 'pale on white', surface: 'white', light: ['day'], paper: ['pale'], camera: closeUpCamera },
  { name: 'under the phone', surface: 'white', light: ['day', 'phone'], camera: closeUpCamera },
  { name: 'under a hand', surface: 'wood', light: ['day', 'hand'], paper: ['folded'], camera: tiltedCamera },
  { name: 'half in the sun', surface: 'tiles', light: ['sun'], camera: closeUpCamera },
  { name: 'on tiles', surface: 'tiles', light: ['day'], camera: tiltedCamera },
  { name: 'on cloth', surface: 'cloth', light: ['day'], paper: ['folded'], camera: tiltedCamera },
  { name: 'on another', surface: 'wood', light: ['day'], hasSecondReceipt: true, camera: closeUpCamera },
  {
    name: 'held down',
    surface: 'wood',
    light: ['day'],
    paper: ['rolled'],
    hasThumb: true,
    camera: closeUpCamera,
  },
  { name: 'crumpled', surface: 'wood', light: ['day'], paper: ['crumpled'], camera: closeUpCamera },
  { name: 'fading', surface: 'white', light: ['day'], paper: ['fading', 'rolled'], camera: closeUpCamera },
  { name: 'by a lamp', surface: 'wood', light: ['lamp'], paper: ['folded'], camera: tiltedCamera },
  { name: 'moved', surface: 'tiles', light: ['day'], camera: { ...closeUpCamera, blurVector: [9, 5] } },
  { name: 'messenger', surface: 'cloth', light: ['day', 'phone'], camera: messengerCamera },
  {
    name: 'crumpled on tiles',
    surface: 'tiles',
    light: ['day', 'phone'],
    paper: ['crumpled'],
    camera: tiltedCamera,
  },
  {
    name: 'evening',
    surface: 'cloth',
    light: ['lamp', 'hand'],
    paper: ['fading'],
    hasSecondReceipt: true,
    camera: closeUpCamera,
  },
  {
    name: '48 megapixels',
    surface: 'tiles',
    light: ['day', 'phone'],
    camera: { ...closeUpCamera, width: 6000 },
    isSlow: true,
  },
];
