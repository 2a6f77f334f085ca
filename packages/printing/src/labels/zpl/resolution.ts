import { DOTS_PER_INCH } from '../stock/label-stock';
import { dotsOf, drawBitmap, graphicCommand } from './bitmap';
import { code128Modules, SUBSET_C } from './code128';

/** Exactly 1.5 for 300, not 300 / 203: bars of an even width then keep their proportions. */
export const labelDpiScale = (dpi: number): number => (dpi === 300 ? 1.5 : dpi / DOTS_PER_INCH);

const ORIGIN = /^\^FO(-?\d+),(-?\d+)/;
const BARS = /\^BY(\d+),([\d.]+),(\d+)\^BC([NB]),(\d+)/;

/** At either end of their block, as the fitted layout allows. */
const BARS_OVERHANG = 20;

const scaled = (dots: string | number, scale: number, least = 0) => Math.max(least, Math.round(Number(dots) * scale));

/** Symbol markers stay as they are: the symbol is drawn afterwards, from its master, at its final size. */
export function scaleZplForDpi(zpl: string, dpi: number): string {
  if (dpi === DOTS_PER_INCH) return zpl;
  const scale = labelDpiScale(dpi);
  const extent = (command: RegExp) => Number(command.exec(zpl)?.[1] ?? Infinity);
  const label = { width: extent(/\^PW(\d+)/), length: extent(/\^LL(\d+)/) };
  return zpl
    .replace(/\^(PW|LL|LS)(-?\d+)/g, (_, command: string, dots: string) => `^${command}${scaled(dots, scale)}`)
    .replace(/\^LH(\d+),(\d+)/g, (_, x: string, y: string) => `^LH${scaled(x, scale)},${scaled(y, scale)}`)
    .split(/(?=\^FO)/)
    .map((piece, at, pieces) => {
      if (!ORIGIN.test(piece)) return piece;
      return BARS.test(piece) ? scaleBarcode(piece, pieces[at + 1] ?? '', scale, label) : scaleField(piece, scale);
    })
    .join('');
}

function scaleField(field: string, scale: number): string {
  const dots = (value: string, least = 0) => scaled(value, scale, least);
  return field
    .replace(ORIGIN, (_, x: string, y: string) => `^FO${dots(x)},${dots(y)}`)
    .replace(/\^GFA,\d+,\d+,(\d+),([\dA-Fa-f]+)\^FS/, (_, stride: string, hex: string) =>
      resampled(+stride, hex, scale),
    )
    .replace(
      /\^FB(\d+),(\d+),(-?\d+)/,
      (_, width: string, lines: string, spacing: string) => `^FB${dots(width)},${lines},${dots(spacing)}`,
    )
    .replace(
      /\^A0([NB]),(\d+),(\d+)/,
      (_, turn: string, height: string, width: string) => `^A0${turn},${dots(height)},${dots(width)}`,
    )
    .replace(
      /\^GB(\d+),(\d+),(\d+)/,
      (_, width: string, height: string, line: string) => `^GB${dots(width)},${dots(height)},${dots(line, 1)}`,
    )
    .replace(/(\^BQ[NB],\d+),(\d+)/, (_, start: string, magnification: string) => `${start},${dots(magnification, 1)}`);
}

/** Bars are whole dots wide, so a code grows by another factor than the label. It keeps its centre. */
function scaleBarcode(field: string, caption: string, scale: number, label: { width: number; length: number }): string {
  const [, x = '0', y = '0'] = ORIGIN.exec(field) ?? [];
  const [, oldWidth = '1', ratio, defaultHeight = '0', turn, height = '0'] = BARS.exec(field) ?? [];
  const data = /\^FD(.*?)\^FS/s.exec(field)?.[1] ?? '';
  const modules = code128Modules(data.startsWith(SUBSET_C) ? data.slice(SUBSET_C.length) : data);

  // A turned code runs along the feed. Moved across the head instead, it would cover the last warnings.
  const isTurned = turn === 'B';
  const centre = (Number(isTurned ? y : x) + (modules * Number(oldWidth)) / 2) * scale;
  // Rounded up, a long code would leave the label or run into the symbol. Its caption's block tells the room it has.
  const block = Number(/\^FB(\d+),1,0,C/.exec(caption)?.[1] ?? Infinity);
  const edge = (isTurned ? label.length : label.width) * scale;
  const room = 2 * Math.min(centre, edge - centre, (block / 2 + BARS_OVERHANG) * scale);
  const rounded = scaled(oldWidth, scale, 1);
  const moduleWidth = modules * rounded <= room ? rounded : Math.max(1, Math.floor(Number(oldWidth) * scale));
  const start = scaled(centre - (modules * moduleWidth) / 2, 1);
  return field
    .replace(ORIGIN, isTurned ? `^FO${scaled(x, scale)},${start}` : `^FO${start},${scaled(y, scale)}`)
    .replace(BARS, `^BY${moduleWidth},${ratio},${scaled(defaultHeight, scale)}^BC${turn},${scaled(height, scale)}`);
}

function resampled(stride: number, hex: string, scale: number): string {
  const source = { width: stride * 8, height: Math.floor(hex.length / 2 / stride), hex };
  const dot = dotsOf(source);
  const nearest = (at: number, size: number) => Math.min(size - 1, Math.floor(at / scale));
  return graphicCommand(
    drawBitmap(scaled(source.width, scale, 8), scaled(source.height, scale, 1), (row, column) =>
      dot(nearest(row, source.height), nearest(column, source.width)),
    ),
  );
}
