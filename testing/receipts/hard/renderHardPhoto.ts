import type { Browser, Page } from '@playwright/test';
import { paperStyle } from '../renderPhoto';
import { drawings, type ReceiptDrawing } from '../sampleReceipts';
import type { HardShot } from './hardPhotoSettings';
import { develop, type Place, type Sheet } from './renderWithWebGl';
import { fragmentShader, hiddenByCurl, vertexShader } from './sceneShaders';

export interface Photo {
  jpeg: Buffer;
  /** Where the paper's corners are in the photo, in pixels: from its upper left one, clockwise. */
  corners: Place[];
}

/** Of the drawn paper: a till's roll of 80 millimetres is some 330 pixels wide. */
const PIXELS_A_MM = 4.2;

/** Draws the receipt, lays it into its scene and takes the photo. */
export async function photographHard(
  browser: Browser,
  drawing: ReceiptDrawing,
  shot: HardShot,
): Promise<Photo> {
  const page = await browser.newPage({ deviceScaleFactor: 3 });
  page.setDefaultTimeout(0);
  try {
    const sheets = [await scan(page, drawing)];
    if (shot.another)
      sheets.push(await scan(page, drawings[(drawings.indexOf(drawing) + 1) % drawings.length]!));
    const { camera } = shot;
    const size: Place = [camera.width, Math.round((camera.width * 4) / 3)];
    const { toPhoto, corners } = aim(shot, size, sheets[0]!.end);
    const jpeg = await page.evaluate(develop, {
      shaders: [vertexShader, fragmentShader(shot)] as [string, string],
      sheets,
      size,
      toPhoto,
      motion: camera.motion,
      quality: (camera.quality ?? 88) / 100,
    });
    return { jpeg: Buffer.from(jpeg, 'base64'), corners };
  } finally {
    await page.close();
  }
}

async function scan(page: Page, { html }: ReceiptDrawing): Promise<Sheet> {
  await page.setContent(`<!doctype html><meta charset="utf-8"><style>${paperStyle}
    #paper { color: #000; background: #fff; box-shadow: none; padding: 60px 22px }</style><div id="paper">${html}</div>`);
  const paper = page.locator('#paper');
  const { width, height } = (await paper.boundingBox())!;
  const png = (await paper.screenshot()).toString('base64');
  return { png, end: [width / 2 / PIXELS_A_MM, height / 2 / PIXELS_A_MM] };
}

/** How the camera sees the table: a matrix from its millimetres to the photo's pixels, both from the middle. */
function aim(shot: HardShot, [width, height]: Place, [right, bottom]: Place) {
  const { fill, tilted = 0, leaning = 0 } = shot.camera;
  const [turn, lean] = [(tilted * Math.PI) / 180, (leaning * Math.PI) / 180];
  const scale = (fill * Math.min(width / right, height / bottom)) / 2;
  const [cos, sin] = [Math.cos(turn) * scale, Math.sin(turn) * scale];
  const further = -Math.sin(lean) / (1.4 * height);
  // By columns, as the graphics card wants it.
  const toPhoto = [
    ...[cos, sin * Math.cos(lean), sin * further],
    ...[-sin, cos * Math.cos(lean), cos * further],
    ...[0, 0, 1],
  ];
  const top = hiddenByCurl(shot) - bottom;
  const corners = [
    [-right, top],
    [right, top],
    [right, bottom],
    [-right, bottom],
  ].map(([x = 0, y = 0]): Place => {
    const [across = 0, along = 0, depth = 1] = [0, 1, 2].map(
      (row) => toPhoto[row]! * x + toPhoto[row + 3]! * y + toPhoto[row + 6]!,
    );
    return [across / depth + width / 2, along / depth + height / 2];
  });
  return { toPhoto, corners };
}
