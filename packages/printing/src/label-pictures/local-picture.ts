import { dotsOf, type Bitmap } from '../labels/zpl/bitmap';
import { textWidth, wrapLabelText } from '../labels/zpl/word-wrap';
import { escapeMarkup } from '../markup';
import { code128 } from './code128-symbols';
import { readLabel, type Barcode, type Box, type Field, type ReadLabel } from './read-label';
import { refuse } from './refusal';

export const SVG_DATA_PREFIX = 'data:image/svg+xml;charset=utf-8,';

const TOLERANCE = 0.01;
const ANCHORS = { L: ['start', 0], C: ['middle', 0.5], R: ['end', 1] } as const;

const rect = (x: number, y: number, width: number, height: number, paint = 'fill="black"') =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" ${paint}/>`;

function assertOnLabel(label: ReadLabel, x: number, y: number, width: number, height: number): void {
  if (x < 0 || y < 0 || x + width > label.width + TOLERANCE || y + height > label.length + TOLERANCE) {
    refuse('content outside the label bounds');
  }
}

function drawBox(label: ReadLabel, { x, y }: Field, { width, height, thickness }: Box): string {
  assertOnLabel(label, x, y, width, height);
  if (Math.min(width, height) <= thickness) return rect(x, y, width, height);
  const outline = `fill="none" stroke="black" stroke-width="${thickness}"`;
  return rect(x + thickness / 2, y + thickness / 2, width - thickness, height - thickness, outline);
}

function drawBarcode(label: ReadLabel, { x, y, moduleWidth }: Field, { height, isReadable }: Barcode, data: string) {
  const { value, symbols, widths } = code128(data);
  let bars = '';
  let width = 0;
  for (const [at, modules] of widths.entries()) {
    if (at % 2 === 0) bars += rect(x + width, y, modules * moduleWidth, height);
    width += modules * moduleWidth;
  }
  assertOnLabel(label, x, y, width, height + (isReadable ? 20 : 0));

  const text = escapeMarkup(value);
  const group = `<g shape-rendering="crispEdges" data-symbols="${symbols.join(',')}" data-value="${text}">${bars}</g>`;
  const place = `x="${x + width / 2}" y="${y + height + 16}" text-anchor="middle"`;
  return isReadable ? `${group}<text ${place} font-family="Arial" font-size="14">${text}</text>` : group;
}

function drawGraphic(label: ReadLabel, { x, y }: Field, graphic: Bitmap): string {
  // A row is filled up to whole bytes, and that filling may hang over the edge.
  const width = Math.min(graphic.width, label.width - x);
  assertOnLabel(label, x, y, width, graphic.height);
  const isPrinted = dotsOf(graphic);
  let runs = '';
  for (let row = 0; row < graphic.height; row++) {
    for (let column = 0; column < width; column++) {
      const start = column;
      while (column < width && isPrinted(row, column)) column++;
      if (column > start) runs += rect(x + start, y + row, column - start, 1);
    }
  }
  return runs;
}

function wrapText(data: string, fontWidth: number, width: number): string[] {
  return data.split('\\&').flatMap((paragraph) => {
    const lines = wrapLabelText(paragraph, fontWidth, width).filter(Boolean);
    return lines.length > 0 ? lines : [''];
  });
}

function drawText(label: ReadLabel, { x, y, font, block }: Field, data: string): string {
  const width = block?.width ?? label.width - x;
  const lines = block ? wrapText(data, font.width, width) : [data];
  if (block && lines.length > block.lines) refuse('text beyond its field-block line count');
  const [anchor, share] = ANCHORS[block?.alignment ?? 'L'];

  return lines
    .map((line, row) => {
      const top = y + row * (font.height + (block?.spacing ?? 0));
      assertOnLabel(label, x, top, width, font.height);
      const estimate = textWidth(line, font.width);
      if (estimate > width) refuse('text wider than its field');
      const place = `x="${x + share * width}" y="${top + 0.8 * font.height}" text-anchor="${anchor}"`;
      const fit = `font-size="${font.height}" textLength="${estimate}" lengthAdjust="spacingAndGlyphs"`;
      return `<text ${place} font-family="Arial" ${fit}>${escapeMarkup(line)}</text>`;
    })
    .join('');
}

function drawField(label: ReadLabel, field: Field): string {
  const { box, barcode, graphic, data } = field;
  if (box) return drawBox(label, field, box);
  if (barcode && data) return drawBarcode(label, field, barcode, data);
  if (graphic) return drawGraphic(label, field, graphic);
  return data ? drawText(label, field, data) : '';
}

/** One upright label as an SVG data address. */
export function localDemoLabelPreview(zpl: string): string {
  const label = readLabel(zpl);
  const { width, length } = label;
  const drawing = label.fields.map((field) => drawField(label, field)).join('') || refuse('an empty label');
  const svg = [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${length}" viewBox="0 0 ${width} ${length}">`,
    '<title>Local label preview</title>',
    '<desc>Printer coordinates and Code 128 data; font 0 approximated with Arial. No printer contacted.</desc>',
    rect(0, 0, width, length, 'fill="white"'),
    drawing,
    '</svg>',
  ];
  return SVG_DATA_PREFIX + encodeURIComponent(svg.join(''));
}
