import { defuseQrMarkers } from '../bytes/qr-code';
import type { ReceiptBlock } from '../layout/receipt-layout';
import { alignPlainLine, marginLines, repeatSeparatorChar, wrapTextToWidth } from '../text/plain-text';

/** Writes at one width and alignment. Whatever it gives ends with a line feed, and holds no QR marker. */
export interface Pen {
  /** One aligned line, never wrapped. */
  al(text: string): string;
  /** Wrapped and aligned lines. */
  wlines(text: string): string;
  readonly separator: string;
}

export function penFor(width: number, align?: string | null): Pen {
  const al = (text: string) => `${alignPlainLine(defuseQrMarkers(text), width, align)}\n`;
  return {
    al,
    wlines: (text) => wrapTextToWidth(defuseQrMarkers(text), width).split('\n').map(al).join(''),
    separator: `${repeatSeparatorChar(width)}\n`,
  };
}

export function withMargins(block: ReceiptBlock, text: string): string {
  return marginLines(block.marginTop) + text + marginLines(block.marginBottom);
}
