/*
 * Checks the layers of each shadow kind, including the opacity at the end of each color.
 */
import { figmaShadow } from './figmaShadow';

/**
 * The second layer of "paper" and "stub". Its opacity of 0.08 gives 20 of 255, or "14" in hex.
 */
const contact = { offsetX: 0, offsetY: 1, blurRadius: 2 };

test.each([
  [
    'paper',
    undefined,
    [
      { offsetY: 3, blurRadius: 10, color: '#3021331d' },
      { ...contact, color: '#30213314' },
    ],
  ],
  [
    'stub',
    undefined,
    [
      { offsetY: 2, blurRadius: 6, color: '#30213331' },
      { ...contact, color: '#30213314' },
    ],
  ],
  ['camera', '#000000', [{ offsetY: 3, blurRadius: 8, color: '#0000004d' }]],
  ['dock', undefined, [{ offsetY: 8, blurRadius: 24, color: '#7833691a' }]],
] as const)('creates the "%s" shadow', (kind, color, layers) => {
  const { boxShadow } = figmaShadow(kind, color);
  // `toMatchObject` ignores extra properties, such as the `offsetX` that some layers above omit.
  expect(boxShadow).toHaveLength(layers.length);
  expect(boxShadow).toMatchObject(layers);
});
