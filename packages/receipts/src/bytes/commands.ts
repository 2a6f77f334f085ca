// What receipts and kitchen tickets share of the two printer languages.

/** Wherever a protocol is taken, anything but "starline" means ESC/POS. */
export type PrinterProtocol = 'escpos' | 'starline';

export const LF = 10;
export const ESC = 27;
export const GS = 29;
export const INITIALISE: readonly number[] = [ESC, 64];
/** ESC/POS. Without it, what a byte above 127 looks like depends on how the printer was set up. */
export const SELECT_WINDOWS_1252: readonly number[] = [ESC, 116, 16];

/** A partial cut. */
export function cutCommand(protocol: string | undefined): number[] {
  return protocol === 'starline' ? [ESC, 100, 3] : [GS, 86, 1];
}

/** ESC/POS: the high four bits are the width multiple less one, the low four the height's; 0 is normal size. */
export function characterSizeCommand(size: number): number[] {
  return [GS, 33, size];
}

export function lineFeeds(count: number): number[] {
  return Array.from({ length: count }, () => LF);
}

const TAB = 9;
const CR = 13;
const DEL = 127;
const QUESTION_MARK = 63;

/** What a phone types by itself, or a web page holds, and not every printer has. */
const PLAIN_SIGNS: readonly (readonly [RegExp, string])[] = [
  [/[\u00a0\u202f]/g, ' '],
  [/[‘’]/g, "'"],
  [/[“”]/g, '"'],
  [/[–—]/g, '-'],
  [/…/g, '...'],
];

/** One byte for each code unit. Control characters are dropped, so that no name or note can command the printer. */
export function appendText(bytes: number[], typed: string): void {
  // An accent may come as a character of its own.
  const text = PLAIN_SIGNS.reduce((line, [sign, plain]) => line.replace(sign, plain), typed.normalize('NFC'));
  for (let at = 0; at < text.length; at += 1) {
    const unit = text.charCodeAt(at);
    const isControl = unit === DEL || (unit < 32 && unit !== TAB && unit !== LF && unit !== CR);
    if (!isControl) bytes.push(unit > 255 ? QUESTION_MARK : unit);
  }
}
