import type { Browser, Page } from '@playwright/test';
import { paperStyle } from '../renderPhoto';
import { type SampleReceipt, sampleReceipts } from '../sampleReceipts';
import type { HardPhotoSettings } from './hardPhotoSettings';
import { type Point, type PrintedReceipt, renderWithWebGl } from './renderWithWebGl';
import { fragmentShader, getHiddenLength, vertexShader } from './sceneShaders';

export interface Photo {
  jpeg: Buffer;
  /** The corners of the paper in the photo, in pixels. The upper left one is first, the others follow clockwise. */
  corners: Point[];
}

/** Converts the size of the HTML receipt to millimeters. */
const pixelsPerMm = 4.2;

/** Renders a photo of the receipt with the given light, table, paper and camera. */
export async function renderHardPhoto(
  browser: Browser,
  receipt: SampleReceipt,
  settings: HardPhotoSettings,
): Promise<Photo> {
  const page = await browser.newPage({ deviceScaleFactor: 3 });
  page.setDefaultTimeout(0);
  try {
    const printedReceipts = [await printReceipt(page, receipt)];
    if (settings.hasSecondReceipt)
      printedReceipts.push(
        await printReceipt(
          page,
          sampleReceipts[(sampleReceipts.indexOf(receipt) + 1) % sampleReceipts.length]!,
        ),
      );
    const { camera } = settings;
    const size: Point = [camera.width, Math.round((camera.width * 4) / 3)];
    const { toPhoto, corners } = projectToPhoto(settings, size, printedReceipts[0]!.lowerRight);
    const jpeg = await page.evaluate(renderWithWebGl, {
      shaders: [vertexShader, fragmentShader(settings)] as [string, string],
      receipts: printedReceipts,
      size,
      toPhoto,
      blurVector: camera.blurVector,
      quality: (camera.quality ?? 88) / 100,
    });
    return { jpeg: Buffer.from(jpeg, 'base64'), corners };
  } finally {
    await page.close();
  }
}

async function printReceipt(page: Page, { html }: SampleReceipt): Promise<PrintedReceipt> {
  await page.setContent(`<!doctype html><meta charset="utf-8"><style>${paperStyle}
    #paper { color: #000; background: #fff; box-shadow: none; padding: 60px 22px }</style><div id="paper">${html}</div>`);
  const paper = page.locator('#paper');
  const { width, height } = (await paper.boundingBox())!;
  const png = (await paper.screenshot()).toString('base64');
  return { png, lowerRight: [width / 2 / pixelsPerMm, height / 2 / pixelsPerMm] };
}

/**
 * Returns a matrix that converts positions on the table (in millimeters) to positions in the photo (in pixels). Both
 * are relative to the center.
 */
function projectToPhoto(settings: HardPhotoSettings, [width, height]: Point, [right, bottom]: Point) {
  const { paperShare, paperAngle = 0, cameraAngle = 0 } = settings.camera;
  const [paperRadians, cameraRadians] = [(paperAngle * Math.PI) / 180, (cameraAngle * Math.PI) / 180];
  const scale = (paperShare * Math.min(width / right, height / bottom)) / 2;
  const [cos, sin] = [Math.cos(paperRadians) * scale, Math.sin(paperRadians) * scale];
  const perspective = -Math.sin(cameraRadians) / (1.4 * height);
  // WebGL expects the matrix column by column.
  const toPhoto = [
    ...[cos, sin * Math.cos(cameraRadians), sin * perspective],
    ...[-sin, cos * Math.cos(cameraRadians), cos * perspective],
    ...[0, 0, 1],
  ];
  const top = getHiddenLength(settings) - bottom;
  const corners = [
    [-right, top],
    [right, top],
    [right, bottom],
    [-right, bottom],
  ].map(([x = 0, y = 0]): Point => {
    const [photoX = 0, photoY = 0, depth = 1] = [0, 1, 2].map(
      (row) => toPhoto[row]! * x + toPhoto[row + 3]! * y + toPhoto[row + 6]!,
    );
    return [photoX / depth + width / 2, photoY / depth + height / 2];
  });
  return { toPhoto, corners };
}
