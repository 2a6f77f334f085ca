import { clamp } from '@brivel/core/values';
import { drawerPulseBytes } from './cash-drawer';
import { appendText, characterSizeCommand, cutCommand, INITIALISE, lineFeeds, SELECT_WINDOWS_1252 } from './commands';
import { buildEscPosQrCodeSegment, buildStarQrCodeSegment, QR_CODE_LINE_PREFIX } from './qr-code';

export interface EscPosTextOptions {
  /** "starline", or ESC/POS. */
  readonly protocol?: string;
  /** Only "large" and "xlarge" enlarge, and only on ESC/POS. */
  readonly fontScale?: string;
  /** Blank lines before the cut: 0 to 12, 4 unless given. */
  readonly feedLines?: number;
  /** A QR code at the very end, right before the cut. */
  readonly qrCodeData?: string | null;
  readonly openDrawer?: boolean;
}

const WINDOWS_1252_BULLET = '\u0095';
const CHARACTER_SIZES = new Map([
  ['large', 16],
  ['xlarge', 17],
]);

/** The QR marker that opens the line at `start`, and where the text goes on behind it. */
function qrMarkerAt(text: string, start: number): { data: string; next: number } | undefined {
  if (!text.startsWith(QR_CODE_LINE_PREFIX, start)) return undefined;
  const close = text.indexOf(']', start);
  const data = close < 0 ? '' : text.slice(start + QR_CODE_LINE_PREFIX.length, close).trim();
  return data ? { data, next: text[close + 1] === '\n' ? close + 2 : close + 1 } : undefined;
}

/** Receipt text as printer bytes. Throws only when the data of a QR code is too long. */
export function buildEscPosFromPlainText(text: string, options: EscPosTextOptions = {}): Uint8Array {
  const isStar = options.protocol === 'starline';
  const qrSegment = isStar ? buildStarQrCodeSegment : buildEscPosQrCodeSegment;
  const size = isStar ? undefined : CHARACTER_SIZES.get(options.fontScale ?? '');
  // Every modifier line begins with a bullet, which would print as "?". Star Line selects no code page that has one.
  const bullet = isStar ? '*' : WINDOWS_1252_BULLET;

  const bytes = [...INITIALISE];
  if (!isStar) bytes.push(...SELECT_WINDOWS_1252);
  if (size) bytes.push(...characterSizeCommand(size));

  let at = 0;
  while (at < text.length) {
    const marker = at === 0 || text[at - 1] === '\n' ? qrMarkerAt(text, at) : undefined;
    if (marker) {
      bytes.push(...qrSegment(marker.data));
      at = marker.next;
    } else {
      const lineFeed = text.indexOf('\n', at);
      const next = lineFeed < 0 ? text.length : lineFeed + 1;
      appendText(bytes, text.slice(at, next).replaceAll('•', bullet));
      at = next;
    }
  }

  if (size) bytes.push(...characterSizeCommand(0));
  bytes.push(...lineFeeds(clamp(Math.floor(options.feedLines ?? 4), 0, 12)));
  const closingQr = options.qrCodeData?.trim();
  if (closingQr) bytes.push(...qrSegment(closingQr));
  bytes.push(...cutCommand(options.protocol));
  if (options.openDrawer) bytes.push(...drawerPulseBytes(options.protocol));
  return new Uint8Array(bytes);
}
