import { sanitizeZplText, textField } from './fields';

export const BARCODE_TOO_LONG = 'The barcode is too long for this label size. Choose larger label stock.';

/** A scanner needs ten blank modules at either end. */
const QUIET_MODULES = 10;
export const SUBSET_C = '>;';

/** Subset C packs two digits into a symbol. */
const isSubsetC = (code: string) => /^(?:\d\d){2,}$/.test(code);

/** Eleven modules for each symbol, the start and the check among them, and thirteen for the stop. */
export const code128Modules = (code: string): number =>
  ((isSubsetC(code) ? code.length / 2 : code.length) + 2) * 11 + 13;

/** The widest bars, up to the preferred width, with which the code and its blank ends fit. */
export function code128ModuleWidth(code: string, room: number, preferred: number): number {
  const moduleWidth = Math.min(preferred, Math.floor(room / (code128Modules(code) + 2 * QUIET_MODULES)));
  if (moduleWidth < 1) throw new Error(BARCODE_TOO_LONG);
  return moduleWidth;
}

/** For the long side of 4-inch stock. */
export function wideModuleWidth(code: string): number {
  if (isSubsetC(code)) return code.length <= 20 ? 3 : 2;
  return code.length <= 12 ? 2 : 1;
}

export const centredBarsX = (code: string, moduleWidth: number, x: number, width: number): number =>
  x + Math.floor((width - code128Modules(code) * moduleWidth) / 2);

export function barsField(code: string, x: number, y: number, moduleWidth: number, height: number): string {
  return `^FO${x},${y}^BY${moduleWidth},2,${height}^BCN,${height},N,N,N^FD${isSubsetC(code) ? SUBSET_C : ''}${code}^FS`;
}

/** Bars and caption, centred in a block; nothing for an empty value. */
export function dt2xCode128Barcode(value: unknown, x: number, y: number, height: number, width: number): string {
  const code = sanitizeZplText(value);
  if (!code) return '';
  const moduleWidth = code128ModuleWidth(code, width, wideModuleWidth(code));
  return (
    barsField(code, centredBarsX(code, moduleWidth, x, width), y, moduleWidth, height) +
    textField(x, y + height + 4, 12, code, { width, alignment: 'C' })
  );
}
