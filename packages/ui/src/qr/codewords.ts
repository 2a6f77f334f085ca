/**
 * Turns text into the data and error correction codewords of a QR symbol. encodeText takes the
 * text's UTF-8 bytes, picks the first row of the version table that holds them, packs and pads
 * them, cuts the result into equal blocks, computes each block's correction and interleaves both
 * sets. The table must stay sorted from small to large, because the first fit wins, and in each
 * row the blocks must divide dataCodewords without a remainder.
 */
export interface QrVersion {
  readonly version: number;
  readonly dataCodewords: number;
  /**
   * For one block: version 4 has 2 blocks of 18, so 36 in all.
   */
  readonly correctionPerBlock: number;
  readonly blocks: number;
  /**
   * Two less than dataCodewords, since the mode (4 bits), the length (8) and the terminator (4)
   * take 16 bits.
   */
  readonly byteCapacity: number;
}

/** Error correction level M. */
const VERSIONS: readonly QrVersion[] = [
  { version: 1, dataCodewords: 16, correctionPerBlock: 10, blocks: 1, byteCapacity: 14 },
  { version: 2, dataCodewords: 28, correctionPerBlock: 16, blocks: 1, byteCapacity: 26 },
  { version: 3, dataCodewords: 44, correctionPerBlock: 26, blocks: 1, byteCapacity: 42 },
  { version: 4, dataCodewords: 64, correctionPerBlock: 18, blocks: 2, byteCapacity: 62 },
  { version: 5, dataCodewords: 86, correctionPerBlock: 24, blocks: 2, byteCapacity: 84 },
  { version: 6, dataCodewords: 108, correctionPerBlock: 16, blocks: 4, byteCapacity: 106 },
];

const BYTE_MODE = 0b0100;
const FIELD_POLYNOMIAL = 0x11d;

/** Not `TextEncoder`: an unpaired surrogate keeps its own value here. */
function utf8(text: string): number[] {
  // Array.from splits by code point, so a surrogate pair arrives as one character and becomes four
  // bytes.
  return Array.from(text).flatMap((character) => {
    const point = character.codePointAt(0) ?? 0;
    const tail = (shift: number) => 0x80 | ((point >> shift) & 0x3f);
    if (point < 0x80) return [point];
    if (point < 0x800) return [0xc0 | (point >> 6), tail(0)];
    if (point < 0x10000) return [0xe0 | (point >> 12), tail(6), tail(0)];
    return [0xf0 | (point >> 18), tail(12), tail(6), tail(0)];
  });
}

/** The mode takes half a codeword, so every byte straddles two, and the four bits of the terminator end the last. */
function dataCodewords(bytes: readonly number[], count: number): number[] {
  const payload = [BYTE_MODE, bytes.length, ...bytes];
  // "a" gives the payload 4, 1, 0x61 and so 0x40, 0x16, 0x10; the last low half is the terminator.
  const codewords = payload.map((byte, index) => ((byte << 4) | ((payload[index + 1] ?? 0) >> 4)) & 0xff);
  const padding = Array.from({ length: count - codewords.length }, (_, index) => (index % 2 === 0 ? 0xec : 0x11));
  return [...codewords, ...padding];
}

/** In GF(256). */
function multiply(a: number, b: number): number {
  let product = 0;
  for (let bit = 7; bit >= 0; bit--) {
    // A bit pushed out at the top is folded back, which keeps the product within a byte: 0x80
    // times 2 is 0x1d.
    product = (product << 1) ^ (product & 0x80 ? FIELD_POLYNOMIAL : 0);
    if ((b >> bit) & 1) product ^= a;
  }
  return product;
}

/** Reed-Solomon: the remainder of the block, shifted by `count`, after division by (x − 1)(x − 2)(x − 4)… */
function correctionCodewords(block: readonly number[], count: number): number[] {
  let generator = [1];
  for (let degree = 0, root = 1; degree < count; degree++, root = multiply(root, 2)) {
    const before = generator;
    // Multiplies by (x − root), where subtracting is XOR: [1] becomes [1, 1], then [1, 3, 2].
    generator = [...before, 0].map((coefficient, index) => coefficient ^ multiply(before[index - 1] ?? 0, root));
  }
  // The leading coefficient is always 1 and cancels the top term, so only the rest is needed.
  const divisor = generator.slice(1);
  return block.reduce<number[]>((remainder, codeword) => {
    const factor = codeword ^ (remainder[0] ?? 0);
    return divisor.map((coefficient, index) => (remainder[index + 1] ?? 0) ^ multiply(coefficient, factor));
  }, []);
}

function interleave(blocks: readonly (readonly number[])[]): number[] {
  // The first block sets the length for all: [a, b] and [c, d] give a, c, b, d.
  return (blocks[0] ?? []).flatMap((_, index) => blocks.map((block) => block[index] ?? 0));
}

/** The smallest version that holds the text, and its codewords in the order in which they are placed. */
export function encodeText(text: string): { readonly version: number; readonly codewords: number[] } {
  const bytes = utf8(text);
  const size = VERSIONS.find(({ byteCapacity }) => byteCapacity >= bytes.length);
  if (!size) throw new Error('Website URL is too long for this QR code generator.');

  const data = dataCodewords(bytes, size.dataCodewords);
  const length = size.dataCodewords / size.blocks;
  const blocks = Array.from({ length: size.blocks }, (_, index) => data.slice(index * length, (index + 1) * length));
  const corrections = blocks.map((block) => correctionCodewords(block, size.correctionPerBlock));
  return { version: size.version, codewords: [...interleave(blocks), ...interleave(corrections)] };
}
