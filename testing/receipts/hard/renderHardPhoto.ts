/*
 * Turns a sample receipt's HTML into a JPEG of that receipt lying on a surface, and reports where
 * the corners of its paper ended up. The receipt is laid out and captured in a browser page, a
 * matrix is calculated from the camera settings, and the same page then runs the WebGL renderer
 * with both. The one matrix serves the drawing and the corners, so the two agree. Positions on the
 * paper are millimeters from its center, with y pointing down.
 */
import type { Browser, Page } from '@playwright/test';
import { paperStyle } from '../renderPhoto';
import { type SampleReceipt, sampleReceipts } from '../sampleReceipts';
import type { HardPhotoSettings } from './hardPhotoSettings';
import { type Point, type PrintedReceipt, renderWithWebGl } from './renderWithWebGl';
import { buildFragmentShader, getHiddenLengthMm, vertexShader } from './sceneShaders';

export interface RenderedPhoto {
  jpeg: Buffer;
  /** The four corners of the paper in the photo, in pixels. */
  corners: Point[];
}

const pixelsPerMm = 4.2;

/** Renders a photo of a receipt with the given light, surface, paper and camera. */
export async function renderHardPhoto(
  browser: Browser,
  receipt: SampleReceipt,
  settings: HardPhotoSettings,
): Promise<RenderedPhoto> {
  // Captures the receipt at 4.2 * 3 = 12.6 pixels per millimeter, which is finer than the eight
  // printer dots per millimeter in the shader.
  const page = await browser.newPage({ deviceScaleFactor: 3 });
  page.setDefaultTimeout(0);
  try {
    const printedReceipts = [await printReceipt(page, receipt)];
    // The renderer treats index 0 as the main print, so the second receipt has to come after it.
    if (settings.hasSecondReceipt)
      printedReceipts.push(
        await printReceipt(
          page,
          sampleReceipts[(sampleReceipts.indexOf(receipt) + 1) % sampleReceipts.length]!,
        ),
      );
    const { camera } = settings;
    const photoSize: Point = [camera.width, Math.round((camera.width * 4) / 3)];
    const { photoMatrix, corners } = projectToPhoto(settings, photoSize, printedReceipts[0]!.lowerRightMm);
    const jpeg = await page.evaluate(renderWithWebGl, {
      shaders: [vertexShader, buildFragmentShader(settings)] as [string, string],
      receipts: printedReceipts,
      photoSize,
      photoMatrix,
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
  const paperElement = page.locator('#paper');
  const { width, height } = (await paperElement.boundingBox())!;
  const pngBase64 = (await paperElement.screenshot()).toString('base64');
  return { pngBase64, lowerRightMm: [width / 2 / pixelsPerMm, height / 2 / pixelsPerMm] };
}

/** Calculates where the paper is in the photo. */
function projectToPhoto(settings: HardPhotoSettings, [width, height]: Point, [right, bottom]: Point) {
  const { paperFillRatio, paperAngle = 0, cameraAngle = 0 } = settings.camera;
  const [paperRadians, cameraRadians] = [(paperAngle * Math.PI) / 180, (cameraAngle * Math.PI) / 180];
  // `right` and `bottom` are half sizes, hence the division by 2. With a ratio of 0.8, a photo
  // width of 1200 and `right` 40, the width allows 12 pixels per millimeter, so the 80 mm paper
  // spans 960 pixels.
  const pixelsPerMmInPhoto = (paperFillRatio * Math.min(width / right, height / bottom)) / 2;
  const [cos, sin] = [
    Math.cos(paperRadians) * pixelsPerMmInPhoto,
    Math.sin(paperRadians) * pixelsPerMmInPhoto,
  ];
  // At a positive camera angle, points in the lower half get a depth below 1 and look larger. At
  // angle 0 the depth is 1 everywhere.
  const perspective = -Math.sin(cameraRadians) / (1.4 * height);
  // WebGL expects the matrix column by column.
  const photoMatrix = [
    ...[cos, sin * Math.cos(cameraRadians), sin * perspective],
    ...[-sin, cos * Math.cos(cameraRadians), cos * perspective],
    ...[0, 0, 1],
  ];
  const visibleTop = getHiddenLengthMm(settings) - bottom;
  const corners = [
    [-right, visibleTop],
    [right, visibleTop],
    [right, bottom],
    [-right, bottom],
  ].map(([x = 0, y = 0]): Point => {
    const [photoX = 0, photoY = 0, depth = 1] = [0, 1, 2].map(
      (row) => photoMatrix[row]! * x + photoMatrix[row + 3]! * y + photoMatrix[row + 6]!,
    );
    return [photoX / depth + width / 2, photoY / depth + height / 2];
  });
  return { photoMatrix, corners };
}
