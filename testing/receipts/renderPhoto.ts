/*
 * Turns the HTML of a sample receipt into a JPEG, with a browser page as the camera. renderHtml
 * builds the page with its layers and effects, then drawSurroundings paints the surface and the
 * grain and moves the paper into place, and a screenshot takes the picture. drawSurroundings is
 * sent to the browser as source text, so it can use only its argument and browser globals. That is
 * why renderPhoto looks up the background colors first and passes them along. The pseudo-random
 * numbers start from a fixed state, so the surface and the grain have the same cells each time for
 * the same settings.
 */
import type { Browser } from '@playwright/test';
import type { SampleReceipt } from './sampleReceipts';

/** Describes how a photo of a receipt was taken. */
export interface PhotoSettings {
  name: string;
  /** The width of the photo in pixels. */
  width: number;
  /** How much of the photo the paper fills, from 0 to 1. */
  paperFillRatio: number;
  /**
   * Holds just the key. renderPhoto replaces it with the colors before it calls drawSurroundings.
   */
  background: keyof typeof backgrounds;
  /** The clockwise rotation of the phone in degrees. */
  phoneRotation?: 90 | 180 | 270;
  /** The rotation of the paper in degrees. */
  paperAngle?: number;
  /** How far the camera is tilted, in degrees. */
  cameraAngle?: number;
  /**
   * Combines a filter that distorts the paper with two gradients that look like folds.
   */
  isCreased?: boolean;
  /** Whether the printed text has faded. */
  isFaded?: boolean;
  /** Whether the light is weak. */
  isDim?: boolean;
  /** The strength of the blur, in pixels. */
  blurPx?: number;
  /** Whether the photo doesn't show the lower end of the receipt. */
  isCutOff?: boolean;
}

/** The surfaces on which a receipt can lie, with their colors. */
const backgrounds = {
  wood: { dark: [96, 62, 38], light: [168, 122, 84], columns: 5, rows: 160 },
  stone: { dark: [88, 90, 94], light: [186, 186, 182], columns: 70, rows: 94 },
  white: { dark: [196, 194, 188], light: [222, 221, 216], columns: 9, rows: 12 },
};

/**
 * Fields that are left out count as 0 or false. Angles add up: 'turned left' has 270 degrees for
 * the phone and 3 for the paper, so the paper is drawn at 273 degrees.
 */
export const photoSettings: PhotoSettings[] = [
  { name: 'straight', width: 1500, paperFillRatio: 0.92, background: 'wood' },
  { name: 'tilted left', width: 2400, paperFillRatio: 0.8, background: 'stone', paperAngle: -5 },
  { name: 'tilted right', width: 1600, paperFillRatio: 0.75, background: 'wood', paperAngle: 8 },
  { name: 'turned right', width: 2000, paperFillRatio: 0.85, background: 'wood', phoneRotation: 90 },
  { name: 'upside down', width: 1500, paperFillRatio: 0.85, background: 'stone', phoneRotation: 180 },
  {
    name: 'turned left',
    width: 1800,
    paperFillRatio: 0.8,
    background: 'white',
    phoneRotation: 270,
    paperAngle: 3,
  },
  { name: 'leaning', width: 3000, paperFillRatio: 0.75, background: 'white', cameraAngle: 18 },
  { name: 'creased', width: 2000, paperFillRatio: 0.85, background: 'wood', isCreased: true, paperAngle: 3 },
  { name: 'dim', width: 1800, paperFillRatio: 0.8, background: 'wood', isDim: true, paperAngle: -3 },
  { name: 'faded', width: 2000, paperFillRatio: 0.85, background: 'stone', isFaded: true },
  { name: 'blurred', width: 1500, paperFillRatio: 0.9, background: 'wood', blurPx: 0.7 },
  { name: 'far away', width: 4000, paperFillRatio: 0.45, background: 'stone', paperAngle: 4 },
  { name: 'small', width: 600, paperFillRatio: 0.98, background: 'white' },
  { name: 'cut', width: 1500, paperFillRatio: 0.9, background: 'wood', isCutOff: true },
];

/**
 * Sizes are those of the paper before drawSurroundings scales it, and max-content lets the paper
 * grow to its natural width. The columns in pre line up only if Liberation Mono is installed,
 * since the rule names no other fixed-width font. The relative position is needed for the folds of
 * creasedPaperStyle, which cover the paper by inset.
 */
export const paperStyle = `
  #paper { flex: none; width: max-content; padding: 22px 18px; position: relative; color: #2b2a2e; background: #faf9f5;
    box-shadow: 2px 4px 14px #0009; font: 15px/1.45 'Liberation Sans', sans-serif }
  pre { font: 15px/1.4 'Liberation Mono' }
  h2 { font-size: 20px } h3 { font-size: 17px; margin: 8px 0 4px } p { margin: 8px 0 }
  .big { font-size: 18px; font-weight: bold } .wide { width: 620px } .till { font-family: 'Noto Sans', sans-serif }
  .sum { display: flex; justify-content: space-between; gap: 40px; margin: 4px 2px }
  table { width: 100%; min-width: 340px; border-collapse: collapse; margin: 6px 0 }
  td, th { padding: 3px 6px; text-align: right } td:first-child, th:first-child { text-align: left }
  .ruled td, .ruled th { border: 1px solid }`;

/**
 * Needs the crumple filter that renderHtml defines. In each gradient, a dark band directly meets a
 * bright one, which looks like light falling on a fold.
 */
const creasedPaperStyle = `
  #paper { filter: url(#crumple) }
  #paper::after { content: ''; position: absolute; inset: 0; background:
    linear-gradient(97deg, transparent 30%, #0003 38%, #fff6 39%, transparent 52%),
    linear-gradient(188deg, transparent 40%, #0004 47%, #fff6 48%, transparent 60%) }`;

/**
 * The order of the elements is the order of the layers: surface, paper, lamp, noise. The lamp
 * therefore darkens the paper too, and the noise lies over everything. The optional rules must
 * come after the basic ones, because with equal specificity the later rule wins, such as the noise
 * opacity of 0.22 over 0.07. The blur is in CSS pixels: 0.7 at a device scale of 2 blurs by 1.4
 * pixels of the photo.
 */
const renderHtml = (
  { html }: SampleReceipt,
  settings: PhotoSettings,
) => `<!doctype html><meta charset="utf-8"><style>
    * { margin: 0; box-sizing: border-box }
    body { height: 100vh; overflow: hidden }
    canvas, #lamp { position: absolute; inset: 0; width: 100%; height: 100% }
    #table { position: absolute; inset: 0; display: grid; place-items: center; perspective: 1400px }
    #noise { opacity: 0.07; mix-blend-mode: overlay }
    ${paperStyle}
    ${settings.isCreased ? creasedPaperStyle : ''}
    ${settings.isFaded ? '#paper { color: #8d8a92 }' : ''}
    ${settings.blurPx ? `body { filter: blur(${settings.blurPx}px) }` : ''}
    ${settings.isDim ? '#lamp { background: linear-gradient(115deg, #0001, #000c) } #noise { opacity: 0.22 }' : ''}
  </style>
  <svg width="0" height="0" style="position: absolute"><filter id="crumple">
    <feTurbulence type="fractalNoise" baseFrequency="0.005" seed="9"/>
    <feDisplacementMap in="SourceGraphic" scale="36" xChannelSelector="R" yChannelSelector="G"/></filter></svg>
  <canvas id="background"></canvas>
  <div id="table"><div id="paper">${html}</div></div>
  <div id="lamp"></div>
  <canvas id="noise"></canvas>`;

/** Draws the background of the photo and places the paper on it. Runs in the browser. */
function drawSurroundings({ settings, background }: { settings: PhotoSettings; background: Background }) {
  // The noise is treated as a second surface with one cell per CSS pixel, from black to white. The
  // keys of both surfaces must equal the ids of their canvases.
  const noise = { dark: [0, 0, 0], light: [255, 255, 255], columns: innerWidth, rows: innerHeight };
  for (const [id, { dark, light, columns, rows }] of Object.entries({ background, noise })) {
    const canvas = document.getElementById(id) as HTMLCanvasElement;
    // The canvas gets one pixel per cell and CSS stretches it over the page. In a viewport of 750
    // × 1000, the 5 × 160 cells of wood become streaks of 150 × 6.25 pixels.
    Object.assign(canvas, { width: columns, height: rows });
    const pixels = new ImageData(columns, rows);
    let randomState = 7;
    for (let offset = 0; offset < pixels.data.length; offset += 4) {
      // The state stays between 1 and 2147483646, and the product stays far below 2^53, so the
      // arithmetic is exact. A start value of 0 would remain 0 forever.
      randomState = (randomState * 48271) % 2147483647;
      // One random fraction serves all three channels, so a cell lies on the line between the two
      // colors. Halfway, wood gives 132, 92, 61.
      const color = dark.map(
        (value, channel) => value + ((light[channel]! - value) * randomState) / 2147483647,
      );
      pixels.data.set([...color, 255], offset);
    }
    canvas.getContext('2d')!.putImageData(pixels, 0, 0);
  }

  const { paperFillRatio, phoneRotation = 0, paperAngle = 0, cameraAngle = 0, isCutOff } = settings;
  const paper = document.getElementById('paper')!;
  // A phone turned by 90 or 270 degrees lays the paper on its side, so its width has to fit the
  // height of the window.
  const [areaWidth, areaHeight] = phoneRotation % 180 ? [innerHeight, innerWidth] : [innerWidth, innerHeight];
  // The tighter side decides. A paper of 400 × 800 in a window of 750 × 1000 could grow by 1.875
  // or 1.25, and with a ratio of 0.92 the scale is 1.15. The ratio thus measures a length, not an
  // area, and paperAngle isn't taken into account.
  const scale = paperFillRatio * Math.min(areaWidth / paper.offsetWidth, areaHeight / paper.offsetHeight);
  // At a window height of 1000, the paper moves down by 450 pixels. If it is 900 pixels high, it
  // then reaches from 500 to 1400, and the part below 1000 is lost.
  const offsetY = isCutOff ? innerHeight * 0.45 : 0;
  // Transforms work from right to left: the paper is scaled, turned, tilted and finally moved. The
  // offset comes first in the list so that it stays in window pixels and isn't scaled or rotated.
  paper.style.transform = `translateY(${offsetY}px) rotateX(${cameraAngle}deg) rotate(${phoneRotation + paperAngle}deg) scale(${scale})`;
}

type Background = (typeof backgrounds)[keyof typeof backgrounds];

/** Renders a receipt as a photo and returns the JPEG. */
export async function renderPhoto(
  browser: Browser,
  receipt: SampleReceipt,
  settings: PhotoSettings,
): Promise<Buffer> {
  const viewport =
    settings.phoneRotation && settings.phoneRotation !== 180
      ? { width: 1000, height: 750 }
      : { width: 750, height: 1000 };
  // The layout keeps the same size in CSS pixels for every photo width, and only the pixel density
  // changes. A width of 1500 gives 1500 / 750 = 2, and a turned photo of 2000 gives 2000 / 1000 =
  // 2.
  const page = await browser.newPage({ viewport, deviceScaleFactor: settings.width / viewport.width });
  // There is no time limit, because rendering is slow on a busy machine.
  page.setDefaultTimeout(0);
  try {
    await page.setContent(renderHtml(receipt, settings));
    // Must follow setContent, because it looks up the canvases and measures the laid-out paper.
    await page.evaluate(drawSurroundings, { settings, background: backgrounds[settings.background] });
    return await page.screenshot({ type: 'jpeg', quality: 82 });
  } finally {
    // The browser belongs to the caller and stays open, so the page has to be closed here even if
    // rendering fails.
    await page.close();
  }
}
