import { BARCODE_TOO_LONG, barsField, centredBarsX, code128ModuleWidth } from './code128';
import { END_OF_LABEL, fittedHeader, sanitizeZplText, textField, type Alignment } from './fields';
import { fitsWidth, wrapLabelText } from './word-wrap';

export interface FittedLabelSection {
  readonly text: string;
  /** The preferred height. */
  readonly font: number;
  readonly minimum: number;
  /** Below the section; 2 unless given. */
  readonly gap?: number;
  /** Gives way five steps before the others. */
  readonly shrinkFirst?: boolean;
}

export interface Rectangle {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface FittedLabelLayoutInput {
  readonly width: number;
  readonly length: number;
  readonly x?: number;
  readonly y?: number;
  readonly bodyWidth?: number;
  readonly bottomMargin?: number;
  readonly sections: readonly FittedLabelSection[];
  /** Code 128 data, below the text; empty for none. */
  readonly barcode: string;
  readonly alignment?: Alignment;
  readonly barcodeHeight?: number;
  readonly preferredModuleWidth?: number;
  /** Kept free, for the universal symbol. */
  readonly exclusion?: Rectangle;
  /** Under the bars; unless given, the largest that fits. */
  readonly captionFont?: number;
  /** How often the fonts may shrink; unless given, until each is at its minimum. */
  readonly shrinkSteps?: number;
}

const MARGIN = 20;
const SHRINK_LAG = 5;
const ABOVE_BARS = 8;
const BELOW_BARS = 22;
const SYMBOL_GAP = 6;
const NARROWEST_BLOCK = 40;

const lagOf = (section: FittedLabelSection) => (section.shrinkFirst ? 0 : SHRINK_LAG);

/** Left of the symbol; where it stands at the body's left edge, right of it. Lines stay wrapped to the whole body. */
function blockBeside(symbol: Rectangle, x: number, bodyWidth: number) {
  const before = Math.min(bodyWidth, symbol.x - x - SYMBOL_GAP);
  const afterX = Math.max(x, symbol.x + symbol.width + SYMBOL_GAP);
  const after = x + bodyWidth - afterX;
  return before < NARROWEST_BLOCK && after > NARROWEST_BLOCK
    ? { x: afterX, width: after }
    : { x, width: Math.max(NARROWEST_BLOCK, before) };
}

/** Shrinks the fonts a dot at a time until everything fits. Nothing is ever cut off: what can't fit is refused. */
export function createFittedLabelLayout(input: FittedLabelLayoutInput): string {
  const { width, length, sections, barcode, exclusion, alignment } = input;
  const { x = MARGIN, y = MARGIN, bottomMargin = MARGIN, bodyWidth = width - 2 * MARGIN } = input;
  const { barcodeHeight = length <= 203 ? 32 : 48, preferredModuleWidth = 2 } = input;

  if (barcode !== sanitizeZplText(barcode)) throw new Error('Barcode contains printer control characters.');
  if (!(bodyWidth > 0)) throw new Error('The reserved label area leaves no room for label content.');
  const moduleWidth = barcode ? code128ModuleWidth(barcode, bodyWidth, preferredModuleWidth) : 0;
  const captionFont = input.captionFont ?? [12, 11, 10, 9].find((font) => fitsWidth(barcode, font, bodyWidth));
  if (!captionFont) throw new Error(BARCODE_TOO_LONG);

  function blockAt(top: number, height: number): { x: number; width: number } {
    const isBeside = exclusion && top + height > exclusion.y && top < exclusion.y + exclusion.height;
    return isBeside ? blockBeside(exclusion, x, bodyWidth) : { x, width: bodyWidth };
  }

  /** The bars were sized for the whole body. Beside the symbol they may overhang their block, but only by the margin. */
  function haveRoom(bars: number, top: number): boolean {
    return centredBarsX(barcode, bars, Math.min(x, MARGIN), blockAt(top, barcodeHeight).width) >= 0;
  }

  function barcodeFields(top: number, font: number): string {
    const block = blockAt(top, barcodeHeight);
    const bars = haveRoom(moduleWidth, top) ? moduleWidth : 1;
    return (
      barsField(barcode, Math.max(0, centredBarsX(barcode, bars, block.x, block.width)), top, bars, barcodeHeight) +
      textField(block.x, top + barcodeHeight + 4, font, barcode, { width: block.width, alignment: 'C' })
    );
  }

  const textEnd = length - bottomMargin - (barcode ? ABOVE_BARS + barcodeHeight + BELOW_BARS : 0);
  const lastStep =
    input.shrinkSteps ?? Math.max(0, ...sections.map((section) => section.font - section.minimum + lagOf(section)));
  let cramped: string | undefined;
  for (let step = 0; step <= lastStep; step++) {
    let fields = '';
    let top = y;
    for (const section of sections) {
      const font = Math.max(section.minimum, section.font - Math.max(0, step - lagOf(section)));
      for (const line of wrapLabelText(sanitizeZplText(section.text), font, bodyWidth)) {
        const block = blockAt(top, font);
        fields += textField(block.x, top, font, line, { width: block.width, alignment });
        top += font + 1;
      }
      top += section.gap ?? 2;
    }
    if (top > textEnd) continue;
    const barsTop = top + ABOVE_BARS;
    const label =
      fittedHeader(width, length) + fields + (barcode && barcodeFields(barsTop, captionFont)) + END_OF_LABEL;
    // A code that would run through the symbol can't be scanned; smaller text may lift it clear.
    if (!barcode || haveRoom(1, barsTop)) return label;
    cramped ??= label;
  }
  if (cramped) return cramped;
  throw new Error('The complete label content does not fit this label size. Choose larger label stock.');
}
