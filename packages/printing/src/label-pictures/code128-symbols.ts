import { refuse } from './refusal';

/** The widths of each symbol's bars and spaces, in modules, beginning with a bar (ISO/IEC 15417). */
const PATTERNS = `
  212222 222122 222221 121223 121322 131222 122213 122312 132212 221213
  221312 231212 112232 122132 122231 113222 123122 123221 223211 221132
  221231 213212 223112 312131 311222 321122 321221 312212 322112 322211
  212123 212321 232121 111323 131123 131321 112313 132113 132311 211313
  231113 231311 112133 112331 132131 113123 113321 133121 313121 211331
  231131 213113 213311 213131 311123 311321 331121 312113 312311 332111
  314111 221411 431111 111224 111422 121124 121421 141122 141221 112214
  112412 122114 122411 142112 142211 241211 221114 413111 241112 134111
  111242 121142 121241 114212 124112 124211 411212 421112 421211 212141
  214121 412121 111143 111341 131141 114113 114311 411113 411311 113141
  114131 311141 411131 211412 211214 211232 2331112`
  .trim()
  .split(/\s+/);

const START_B = 104;
const START_C = 105;
const STOP = 106;

export interface Code128 {
  /** What a scanner reads. */
  readonly value: string;
  readonly symbols: readonly number[];
  /** Bars and spaces in turn, in modules. */
  readonly widths: readonly number[];
}

function digitPairs(value: string): number[] {
  if (!/^(?:\d\d)+$/.test(value)) refuse('Code 128 subset C without complete numeric pairs');
  return Array.from(value.matchAll(/../g), ([pair]) => Number(pair));
}

function characterValues(value: string): number[] {
  if (!/^[ -~]+$/.test(value)) refuse('Code 128 characters outside subset B');
  return Array.from(value, (character) => character.charCodeAt(0) - 32);
}

export function code128(data: string): Code128 {
  const value = data.replace(/^>[;:]/, '');
  if (!value || value.includes('>')) refuse('Code 128 invocation or empty barcode');
  const [start, values] = data.startsWith('>;') ? [START_C, digitPairs(value)] : [START_B, characterValues(value)];
  const check = values.reduce((sum, symbol, at) => sum + symbol * (at + 1), start) % 103;
  const symbols = [start, ...values, check, STOP];
  return { value, symbols, widths: Array.from(symbols.map((symbol) => PATTERNS[symbol]).join(''), Number) };
}
