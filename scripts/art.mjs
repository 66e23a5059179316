// Creates the images of the app from the drawings in assets/art. `--sheet FILE` only saves an overview of them.
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join, parse } from 'node:path';
import { chromium } from '@playwright/test';
import { main, prepareBrowser, root } from './environment.mjs';

const drawingsFolder = join(root, 'assets/art');

const paperFilter = `<defs><filter id="sheet" x="-20%" y="-20%" width="140%" height="150%" color-interpolation-filters="sRGB">
  <feTurbulence type="fractalNoise" baseFrequency="0.018" numOctaves="2" seed="4" result="wave"/>
  <feDisplacementMap in="SourceGraphic" in2="wave" scale="5" xChannelSelector="R" yChannelSelector="G" result="cut"/>
  <feTurbulence type="fractalNoise" baseFrequency="0.75" numOctaves="3" seed="9" result="grain"/>
  <feColorMatrix in="grain" type="matrix" values="0 0 0 0 0.19  0 0 0 0 0.13  0 0 0 0 0.2  0 0 0 0.34 -0.13" result="specks"/>
  <feComposite in="specks" in2="cut" operator="in" result="texture"/>
  <feOffset in="cut" dy="2.2" result="down"/>
  <feComposite in="cut" in2="down" operator="out" result="rim"/>
  <feColorMatrix in="rim" type="matrix" values="0 0 0 0 1  0 0 0 0 1  0 0 0 0 1  0 0 0 0.55 0" result="light"/>
  <feDropShadow in="cut" dx="0" dy="7" stdDeviation="6" flood-color="#302133" flood-opacity="0.24" result="shadowed"/>
  <feMerge><feMergeNode in="shadowed"/><feMergeNode in="texture"/><feMergeNode in="light"/></feMerge>
</filter></defs>`;

/** Draws an SVG image on a canvas, so that it looks like cut paper. Runs in the browser. */
async function drawPaper({ source, paperFilter, width, background, type, quality, isPlain }) {
  const svg = new DOMParser().parseFromString(source, 'image/svg+xml').documentElement;
  const { width: viewWidth, height: viewHeight } = svg.viewBox.baseVal;
  for (const shape of isPlain ? [] : [...svg.children]) {
    const paperSheet = document.createElementNS(svg.namespaceURI, 'g');
    paperSheet.setAttribute('filter', 'url(#sheet)');
    shape.replaceWith(paperSheet);
    paperSheet.append(shape);
  }
  svg.insertAdjacentHTML('afterbegin', paperFilter);
  const height = Math.round((width * viewHeight) / viewWidth);
  svg.setAttribute('width', width);
  svg.setAttribute('height', height);

  const image = new Image();
  image.src = URL.createObjectURL(new Blob([svg.outerHTML], { type: 'image/svg+xml' }));
  await image.decode();
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d');
  if (background) {
    context.fillStyle = background;
    context.fillRect(0, 0, width, height);
  }
  context.drawImage(image, 0, 0, width, height);
  return canvas.toDataURL(type, quality);
}

const readDrawing = (id) => readFileSync(join(drawingsFolder, `${id}.svg`), 'utf8');

/** Returns the names of the image files to create, each with the name of its drawing. */
function listOutputFiles() {
  const assetsSource = readFileSync(join(root, 'src/design/paperAssets.ts'), 'utf8');
  const illustrations = [...assetsSource.matchAll(/(\w+): require\('@\/(assets\/[^']+)'\)/g)].map(
    ([, id, file]) => {
      const isLarge = readDrawing(id).includes('1024');
      return { id, file, type: 'image/webp', width: isLarge ? 1024 : 512, quality: isLarge ? 0.6 : 0.85 };
    },
  );
  const iconOptions = { type: 'image/png', width: 1024 };
  return [
    ...illustrations,
    { ...iconOptions, id: 'icon', file: 'assets/icon/icon.png', background: '#793268' },
    { ...iconOptions, id: 'icon', file: 'assets/icon/foreground.png' },
    { ...iconOptions, id: 'icon', file: 'assets/icon/splash.png', width: 512 },
    // Android shows notification icons in a single color.
    { ...iconOptions, id: 'notification', file: 'assets/icon/notification.png', width: 96, isPlain: true },
  ];
}

async function saveOverview(page, file) {
  const drawingNames = readdirSync(drawingsFolder).map((name) => parse(name).name);
  const figuresHtml = [];
  for (const id of drawingNames) {
    const imageUrl = await page.evaluate(drawPaper, {
      source: readDrawing(id),
      paperFilter,
      width: 400,
      type: 'image/png',
    });
    figuresHtml.push(
      `<figure><img src="${imageUrl}"><img class="small" src="${imageUrl}"><figcaption>${id}</figcaption></figure>`,
    );
  }
  const renderSection = (color) => `<section style="background:${color}">${figuresHtml.join('')}</section>`;
  await page.setViewportSize({ width: 1680, height: 900 });
  await page.setContent(`<style>
    body { margin: 0; font: 12px sans-serif } section { display: flex; flex-wrap: wrap; gap: 12px; padding: 16px }
    figure { position: relative; margin: 0; width: 190px } figure img { width: 190px; height: 190px; object-fit: contain }
    figure img.small { width: 48px; height: 48px } figcaption { color: #8a7a86 }
  </style>${renderSection('#FFFDF9')}${renderSection('#793268')}`);
  await page.screenshot({ path: file, fullPage: true });
}

await main(async () => {
  const browser = await chromium.launch({ executablePath: prepareBrowser().CHROMIUM });
  const page = await browser.newPage();
  const sheetOptionIndex = process.argv.indexOf('--sheet');
  if (sheetOptionIndex > 0) await saveOverview(page, process.argv[sheetOptionIndex + 1]);
  else {
    for (const { id, file, ...options } of listOutputFiles()) {
      const dataUrl = await page.evaluate(drawPaper, { source: readDrawing(id), paperFilter, ...options });
      mkdirSync(dirname(join(root, file)), { recursive: true });
      writeFileSync(join(root, file), Buffer.from(dataUrl.split(',')[1], 'base64'));
    }
  }
  await browser.close();
});
