import { encodeText } from './codewords';
import { penaltyOf, type QrMatrix } from './penalty';

type Modules = boolean[][];

/** Each says where the data is inverted, by row and column. */
const MASKS: readonly ((i: number, j: number) => boolean)[] = [
  (i, j) => (i + j) % 2 === 0,
  (i) => i % 2 === 0,
  (_, j) => j % 3 === 0,
  (i, j) => (i + j) % 3 === 0,
  (i, j) => (Math.floor(i / 2) + Math.floor(j / 3)) % 2 === 0,
  (i, j) => ((i * j) % 2) + ((i * j) % 3) === 0,
  (i, j) => (((i * j) % 2) + ((i * j) % 3)) % 2 === 0,
  (i, j) => (((i + j) % 2) + ((i * j) % 3)) % 2 === 0,
];

const TIMING_LINE = 6;
const FORMAT_GENERATOR = 0x537;
const FORMAT_MASK = 0x5412;

function setModule(modules: Modules, column: number, row: number, value: boolean): void {
  const line = modules[row];
  // A finder's separator reaches beyond the symbol's edge.
  if (line && column >= 0 && column < line.length) line[column] = value;
}

function setFunctionModule(colours: Modules, marks: Modules, column: number, row: number, dark: boolean): void {
  setModule(colours, column, row, dark);
  setModule(marks, column, row, true);
}

/** Square rings around a centre, from the inside out. */
function drawRings(colours: Modules, marks: Modules, column: number, row: number, rings: readonly boolean[]): void {
  const reach = rings.length - 1;
  for (let down = -reach; down <= reach; down++) {
    for (let right = -reach; right <= reach; right++) {
      const dark = rings[Math.max(Math.abs(down), Math.abs(right))] === true;
      setFunctionModule(colours, marks, column + right, row + down, dark);
    }
  }
}

function drawFinderPattern(colours: Modules, marks: Modules, column: number, row: number): void {
  drawRings(colours, marks, column + 3, row + 3, [true, true, false, true, false]);
}

/** Both copies of the error correction level (M is 00) and the mask's number. */
function drawFormat(colours: Modules, marks: Modules, mask: number): void {
  const side = colours.length;
  let remainder = mask;
  for (let step = 0; step < 10; step++) remainder = (remainder << 1) ^ (remainder >> 9 ? FORMAT_GENERATOR : 0);
  const bits = ((mask << 10) | remainder) ^ FORMAT_MASK;
  const pastTiming = (index: number) => (index < TIMING_LINE ? index : index + 1);

  for (let bit = 0; bit < 15; bit++) {
    const dark = ((bits >> bit) & 1) === 1;
    if (bit < 8) {
      setFunctionModule(colours, marks, 8, pastTiming(bit), dark);
      setFunctionModule(colours, marks, side - 1 - bit, 8, dark);
    } else {
      setFunctionModule(colours, marks, pastTiming(14 - bit), 8, dark);
      setFunctionModule(colours, marks, 8, side - 15 + bit, dark);
    }
  }
  setFunctionModule(colours, marks, 8, side - 8, true);
}

function drawSymbol(version: number, codewords: readonly number[], mask: number): QrMatrix {
  const side = 4 * version + 17;
  const blank = (): Modules => Array.from({ length: side }, () => Array.from({ length: side }, () => false));
  const [colours, marks] = [blank(), blank()];

  drawFinderPattern(colours, marks, 0, 0);
  drawFinderPattern(colours, marks, side - 7, 0);
  drawFinderPattern(colours, marks, 0, side - 7);
  for (let index = 8; index <= side - 9; index++) {
    setFunctionModule(colours, marks, index, TIMING_LINE, index % 2 === 0);
    setFunctionModule(colours, marks, TIMING_LINE, index, index % 2 === 0);
  }
  // Up to version 6 only one alignment pattern is clear of the finders.
  if (version > 1) drawRings(colours, marks, side - 7, side - 7, [true, false, true]);
  drawFormat(colours, marks, mask);

  // Strips of two columns, from the right, upward and downward in turn.
  let bit = 0;
  for (let right = side - 1, upward = true; right > 0; right -= 2, upward = !upward) {
    if (right === TIMING_LINE) right--;
    for (let step = 0; step < side; step++) {
      const row = upward ? side - 1 - step : step;
      for (const column of [right, right - 1]) {
        if (marks[row]?.[column]) continue;
        const isSet = (((codewords[bit >> 3] ?? 0) >> (7 - (bit & 7))) & 1) === 1;
        setModule(colours, column, row, isSet !== MASKS[mask]?.(row, column));
        bit++;
      }
    }
  }
  return colours;
}

/** The text under each of the eight masks. */
export function qrCandidates(text: string): { readonly matrix: QrMatrix; readonly penalty: number }[] {
  const { version, codewords } = encodeText(text);
  return MASKS.map((_, mask) => {
    const matrix = drawSymbol(version, codewords, mask);
    return { matrix, penalty: penaltyOf(matrix) };
  });
}

/** A QR code of at most 106 bytes; a longer text throws. Keep the result while the text stays the same. */
export function generateQrCodeMatrix(text: string): QrMatrix {
  return qrCandidates(text).reduce((best, other) => (other.penalty < best.penalty ? other : best)).matrix;
}
