// Draws the one-bit pictures of the labels and writes them as rows of hex digits: `node tools/draw-label-art.mjs`.
// A shape is a function that says whether a point is inked.
import { writeFileSync } from 'node:fs';

const FOLDER = new URL('../packages/printing/src/labels/art/', import.meta.url);

const anyOf =
  (...shapes) =>
  (x, y) =>
    shapes.some((shape) => shape(x, y));
const without = (shape, hole) => (x, y) => shape(x, y) && !hole(x, y);
const box = (left, top, width, height) => (x, y) => x >= left && x < left + width && y >= top && y < top + height;
const oval =
  (centreX, centreY, radiusX, radiusY = radiusX) =>
  (x, y) =>
    Math.hypot((x - centreX) / radiusX, (y - centreY) / radiusY) <= 1;
const diamond = (centreX, centreY, reachX, reachY) => (x, y) =>
  Math.abs(x - centreX) / reachX + Math.abs(y - centreY) / reachY <= 1;
const peak = (topX, top, reach, height) => (x, y) =>
  y < top + height && Math.abs(x - topX) / reach <= (y - top) / height;
const wave = (left, width, middle, thickness) => (x, y) =>
  x >= left && x < left + width && Math.abs(y - middle - 3 * Math.sin((x - left) / 4.5)) <= thickness / 2;

// The strokes are 7 dots or more, so that they are still 2 on the smallest label, where the symbol is 49 wide.
const universalSymbol = anyOf(
  without(diamond(84, 80.5, 84, 80.5), diamond(84, 80.5, 74, 71)),
  // The exclamation mark.
  box(79, 24, 10, 23),
  oval(84, 56, 5.5),
  // T, H and C.
  box(36, 67, 28, 7),
  box(46, 67, 8, 32),
  box(69, 67, 8, 32),
  box(90, 67, 8, 32),
  box(69, 79, 29, 7),
  without(oval(118, 83, 15, 16.5), anyOf(oval(118, 83, 7.5, 9.5), box(118, 77, 20, 12))),
);

// Neither logo may look the same after a turn: print templates tell a turned logo by its digits.
const elkTarn = anyOf(
  without(box(0, 0, 88, 88), box(4, 4, 80, 80)),
  peak(34, 14, 24, 42),
  peak(60, 30, 18, 26),
  wave(12, 64, 65, 4),
  wave(12, 64, 75, 4),
);

const elmCove = anyOf(
  without(oval(80, 80, 80), oval(80, 80, 74)),
  oval(80, 44, 23),
  oval(56, 64, 21),
  oval(103, 66, 19),
  box(74, 60, 12, 50),
  wave(32, 96, 116, 6),
  wave(46, 68, 132, 6),
);

function hexRows(shape, width, height) {
  const byteAt = (left, y) =>
    Array.from({ length: 8 }, (_, bit) => (shape(left + bit + 0.5, y + 0.5) ? 0x80 >> bit : 0)).reduce((a, b) => a | b);
  const rowAt = (y) => Buffer.from(Array.from({ length: width / 8 }, (_, at) => byteAt(at * 8, y))).toString('hex');
  return Array.from({ length: height }, (_, y) => rowAt(y).toUpperCase());
}

function write(file, name, shape, width, height) {
  const lines = [
    `// Written by tools/draw-label-art.mjs: ${width} by ${height} dots.`,
    `export const ${name}: readonly string[] = [`,
    ...hexRows(shape, width, height).map((row) => `  '${row}',`),
    '];\n',
  ];
  writeFileSync(new URL(file, FOLDER), lines.join('\n'));
}

write('universal-symbol-rows.ts', 'UNIVERSAL_SYMBOL_ROWS', universalSymbol, 168, 161);
write('elk-tarn-logo-rows.ts', 'ELK_TARN_LOGO_ROWS', elkTarn, 88, 88);
// Stored lying on its right side: printed with a half turn, it then stands as the label's turned text does.
write('elm-cove-logo-rows.ts', 'ELM_COVE_LOGO_ROWS', (x, y) => elmCove(y, 160 - x), 160, 160);
