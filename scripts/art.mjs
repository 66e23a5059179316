// Makes the illustrations, the icon and the splash picture from the drawings in assets/art.
// A drawing holds plain shapes. Each top-level one becomes a sheet of paper: uneven edge, grain, lit rim, shadow.
// `npm run art -- --sheet art.png` draws them all on one page instead, on light and dark ground, large and small.
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join, parse } from 'node:path';
import { chromium } from '@playwright/test';
import { main, prepareBrowser, root } from './environment.mjs';

const drawings = join(root, 'assets/art');

const paper = `<defs><filter id="sheet" x="-20%" y="-20%" width="140%" height="150%" color-interpolation-filters="sRGB">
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

/** In the page: wraps every top-level shape in a sheet, and draws the whole on a canvas. */
async function draw({ source, paper, width, ground, type, quality, plain }) {
  const svg = new DOMParser().parseFromString(source, 'image/svg+xml').documentElement;
  const { width: across, height: down } = svg.viewBox.baseVal;
  for (const shape of plain ? [] : [...svg.children]) {
    const sheet = document.createElementNS(svg.namespaceURI, 'g');
    sheet.setAttribute('filter', 'url(#sheet)');
    shape.replaceWith(sheet);
    sheet.append(shape);
  }
  svg.insertAdjacentHTML('afterbegin', paper);
  const height = Math.round((width * down) / across);
  svg.setAttribute('width', width);
  svg.setAttribute('height', height);

  const image = new Image();
  image.src = URL.createObjectURL(new Blob([svg.outerHTML], { type: 'image/svg+xml' }));
  await image.decode();
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  const context = canvas.getContext('2d');
  if (ground) {
    context.fillStyle = ground;
    context.fillRect(0, 0, width, height);
  }
  context.drawImage(image, 0, 0, width, height);
  return canvas.toDataURL(type, quality);
}

const read = (id) => readFileSync(join(drawings, `${id}.svg`), 'utf8');

/** Where each drawing goes: the app names its files, a drawing is called after its id in the app. */
function targets() {
  const assets = readFileSync(join(root, 'src/design/paperAssets.ts'), 'utf8');
  const illustrations = [...assets.matchAll(/(\w+): require\('@\/(assets\/[^']+)'\)/g)].map(
    ([, id, file]) => {
      const isScene = read(id).includes('1024');
      return { id, file, type: 'image/webp', width: isScene ? 1024 : 512, quality: isScene ? 0.6 : 0.85 };
    },
  );
  const icon = { type: 'image/png', width: 1024 };
  return [
    ...illustrations,
    { ...icon, id: 'icon', file: 'assets/icon/icon.png', ground: '#793268' },
    { ...icon, id: 'icon', file: 'assets/icon/foreground.png' },
    { ...icon, id: 'icon', file: 'assets/icon/splash.png', width: 512 },
    // Android takes only its outline, in white.
    { ...icon, id: 'notification', file: 'assets/icon/notification.png', width: 96, plain: true },
  ];
}

async function contactSheet(page, file) {
  const names = readdirSync(drawings).map((name) => parse(name).name);
  const pictures = [];
  for (const id of names) {
    const source = await page.evaluate(draw, { source: read(id), paper, width: 400, type: 'image/png' });
    pictures.push(
      `<figure><img src="${source}"><img class="small" src="${source}"><figcaption>${id}</figcaption></figure>`,
    );
  }
  const ground = (colour) => `<section style="background:${colour}">${pictures.join('')}</section>`;
  await page.setViewportSize({ width: 1680, height: 900 });
  await page.setContent(`<style>
    body { margin: 0; font: 12px sans-serif } section { display: flex; flex-wrap: wrap; gap: 12px; padding: 16px }
    figure { position: relative; margin: 0; width: 190px } figure img { width: 190px; height: 190px; object-fit: contain }
    figure img.small { width: 48px; height: 48px } figcaption { color: #8a7a86 }
  </style>${ground('#FFFDF9')}${ground('#793268')}`);
  await page.screenshot({ path: file, fullPage: true });
}

await main(async () => {
  const browser = await chromium.launch({ executablePath: prepareBrowser().CHROMIUM });
  const page = await browser.newPage();
  const sheet = process.argv.indexOf('--sheet');
  if (sheet > 0) await contactSheet(page, process.argv[sheet + 1]);
  else {
    for (const { id, file, ...look } of targets()) {
      const picture = await page.evaluate(draw, { source: read(id), paper, ...look });
      mkdirSync(dirname(join(root, file)), { recursive: true });
      writeFileSync(join(root, file), Buffer.from(picture.split(',')[1], 'base64'));
    }
  }
  await browser.close();
});
