import { defuseQrMarkers } from '../bytes/qr-code';
import type { ReceiptBlock } from '../layout/receipt-layout';
import { alignPlainLine, marginLines, repeatSeparatorChar, wrapTextToWidth } from '../text/plain-text';

/** Writes at one width and alignment. Whatever it gives ends with a line feed, and holds no QR marker. */
export interface Pen {
  /** One aligned line, or several where the paper is too narrow: left to the printer, "PM" would break after the "P". */
  wlines(text: string): string;
  /** As `wlines`, with the price whole at the end. */
  priced(text: string, price: string): string;
  readonly separator: string;
}

/** Free text as it will stand on the paper. A printer has no "…" and takes three points for it, so they count as three. */
export function asPrinted(text: string): string {
  return defuseQrMarkers(text).replaceAll('…', '...');
}

/** Keeps what it joins on one line. */
const GLUE = '\u00a0';

/**
 * Wraps a text that is too long for one line. Left to the printer, the line would break inside its price. The last word
 * goes down with the price where both fit: alone, "- $9.00" would look like a discount.
 */
export function wrapPriced(freeText: string, price: string, width: number): string {
  const name = asPrinted(freeText);
  const text = price ? `${name} ${price}` : name;
  if (text.length <= width) return text;
  const wordStart = name.lastIndexOf(' ') + 1;
  const glueFrom = text.length - wordStart <= width ? wordStart : name.length + 1;
  const glued = text.slice(0, glueFrom) + text.slice(glueFrom).replaceAll(' ', GLUE);
  return wrapTextToWidth(glued, width).replaceAll(GLUE, ' ');
}

export function penFor(width: number, align?: string | null): Pen {
  const lines = (wrapped: string) =>
    wrapped
      .split('\n')
      .map((line) => `${alignPlainLine(line, width, align)}\n`)
      .join('');
  return {
    wlines: (text) => lines(wrapPriced(text, '', width)),
    priced: (text, price) => lines(wrapPriced(text, price, width)),
    separator: `${repeatSeparatorChar(width)}\n`,
  };
}

export function withMargins(block: ReceiptBlock, text: string): string {
  return marginLines(block.marginTop) + text + marginLines(block.marginBottom);
}
