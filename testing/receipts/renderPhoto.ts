import type { Browser } from '@playwright/test';
import type { ReceiptDrawing } from './sampleReceipts';

/** How a person in a hurry photographs a receipt. */
export interface Shot {
  name: string;
  /** Of the photo, in pixels. */
  width: number;
  /** Share of the picture's height or width that the paper takes. */
  fill: number;
  ground: keyof typeof grounds;
  /** The phone was held sideways or upside down: quarter turns, clockwise, in degrees. */
  turned?: 90 | 180 | 270;
  /** The paper lies askew, in degrees. */
  tilted?: number;
  /** The phone leans: the far end of the paper looks narrower, in degrees. */
  leaning?: number;
  creased?: boolean;
  /** Thermal print after a month in a purse. */
  faded?: boolean;
  /** An evening lamp from one side. */
  dim?: boolean;
  /** In pixels of a photo 750 wide. */
  blurred?: number;
  /** The picture ends before the receipt does: the total is lost. */
  cut?: boolean;
}

/** Colour from dark to light, and how many spots of it lie across and along the picture. */
const grounds = {
  wood: { dark: [96, 62, 38], light: [168, 122, 84], across: 5, along: 160 },
  stone: { dark: [88, 90, 94], light: [186, 186, 182], across: 70, along: 94 },
  white: { dark: [196, 194, 188], light: [222, 221, 216], across: 9, along: 12 },
};

export const shots: Shot[] = [
  { name: 'straight', width: 1500, fill: 0.92, ground: 'wood' },
  { name: 'tilted left', width: 2400, fill: 0.8, ground: 'stone', tilted: -5 },
  { name: 'tilted right', width: 1600, fill: 0.75, ground: 'wood', tilted: 8 },
  { name: 'turned right', width: 2000, fill: 0.85, ground: 'wood', turned: 90 },
  { name: 'upside down', width: 1500, fill: 0.85, ground: 'stone', turned: 180 },
  { name: 'turned left', width: 1800, fill: 0.8, ground: 'white', turned: 270, tilted: 3 },
  { name: 'leaning', width: 3000, fill: 0.75, ground: 'white', leaning: 18 },
  { name: 'creased', width: 2000, fill: 0.85, ground: 'wood', creased: true, tilted: 3 },
  { name: 'dim', width: 1800, fill: 0.8, ground: 'wood', dim: true, tilted: -3 },
  { name: 'faded', width: 2000, fill: 0.85, ground: 'stone', faded: true },
  { name: 'blurred', width: 1500, fill: 0.9, ground: 'wood', blurred: 0.7 },
  { name: 'far away', width: 4000, fill: 0.45, ground: 'stone', tilted: 4 },
  { name: 'small', width: 600, fill: 0.98, ground: 'white' },
  { name: 'cut', width: 1500, fill: 0.9, ground: 'wood', cut: true },
];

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

const creases = `
  #paper { filter: url(#crumple) }
  #paper::after { content: ''; position: absolute; inset: 0; background:
    linear-gradient(97deg, transparent 30%, #0003 38%, #fff6 39%, transparent 52%),
    linear-gradient(188deg, transparent 40%, #0004 47%, #fff6 48%, transparent 60%) }`;

const scene = ({ html }: ReceiptDrawing, shot: Shot) => `<!doctype html><meta charset="utf-8"><style>
    * { margin: 0; box-sizing: border-box }
    body { height: 100vh; overflow: hidden }
    canvas, #lamp { position: absolute; inset: 0; width: 100%; height: 100% }
    #table { position: absolute; inset: 0; display: grid; place-items: center; perspective: 1400px }
    #grain { opacity: 0.07; mix-blend-mode: overlay }
    ${paperStyle}
    ${shot.creased ? creases : ''}
    ${shot.faded ? '#paper { color: #8d8a92 }' : ''}
    ${shot.blurred ? `body { filter: blur(${shot.blurred}px) }` : ''}
    ${shot.dim ? '#lamp { background: linear-gradient(115deg, #0001, #000c) } #grain { opacity: 0.22 }' : ''}
  </style>
  <svg width="0" height="0" style="position: absolute"><filter id="crumple">
    <feTurbulence type="fractalNoise" baseFrequency="0.005" seed="9"/>
    <feDisplacementMap in="SourceGraphic" scale="36" xChannelSelector="R" yChannelSelector="G"/></filter></svg>
  <canvas id="ground"></canvas>
  <div id="table"><div id="paper">${html}</div></div>
  <div id="lamp"></div>
  <canvas id="grain"></canvas>`;

/** Runs in the page: paints the table and the camera's grain, and lays the paper down. */
function arrange({ shot, ground }: { shot: Shot; ground: Ground }) {
  const grain = { dark: [0, 0, 0], light: [255, 255, 255], across: innerWidth, along: innerHeight };
  for (const [id, { dark, light, across, along }] of Object.entries({ ground, grain })) {
    const canvas = document.getElementById(id) as HTMLCanvasElement;
    Object.assign(canvas, { width: across, height: along });
    const spots = new ImageData(across, along);
    let random = 7;
    for (let at = 0; at < spots.data.length; at += 4) {
      random = (random * 48271) % 2147483647;
      const colour = dark.map((value, n) => value + ((light[n]! - value) * random) / 2147483647);
      spots.data.set([...colour, 255], at);
    }
    canvas.getContext('2d')!.putImageData(spots, 0, 0);
  }

  const { fill, turned = 0, tilted = 0, leaning = 0, cut } = shot;
  const paper = document.getElementById('paper')!;
  const [across, along] = turned % 180 ? [innerHeight, innerWidth] : [innerWidth, innerHeight];
  const scale = fill * Math.min(across / paper.offsetWidth, along / paper.offsetHeight);
  const lost = cut ? innerHeight * 0.45 : 0;
  paper.style.transform = `translateY(${lost}px) rotateX(${leaning}deg) rotate(${turned + tilted}deg) scale(${scale})`;
}

type Ground = (typeof grounds)[keyof typeof grounds];

/** Draws the receipt on its table and takes the photo: a JPEG. */
export async function photograph(browser: Browser, drawing: ReceiptDrawing, shot: Shot): Promise<Buffer> {
  const held =
    shot.turned && shot.turned !== 180 ? { width: 1000, height: 750 } : { width: 750, height: 1000 };
  const camera = await browser.newPage({ viewport: held, deviceScaleFactor: shot.width / held.width });
  // A crowded machine takes its time.
  camera.setDefaultTimeout(0);
  try {
    await camera.setContent(scene(drawing, shot));
    await camera.evaluate(arrange, { shot, ground: grounds[shot.ground] });
    return await camera.screenshot({ type: 'jpeg', quality: 82 });
  } finally {
    await camera.close();
  }
}
