/** Values by their three-letter code. */
export type AamvaElements = Record<string, string>;

/** The codes that are recognised where a scanner has dropped the separators. */
export const COMPACT_CODES: readonly string[] = [
  'DAQ DCS DDE DAC DDF DAD DDG DCU DAE DBB DBC DAG DAH DAI DAJ DAK DCG',
  'DBJ DBA DBD DCF DCA DCB DCD DDB DAU DAV DAY DAZ DDK DDL DAW DCK DDA',
].flatMap((codes) => codes.split(' '));

const COMPACT = new Set(COMPACT_CODES);
const KNOWN = new Set([...COMPACT_CODES, 'DCT', 'DAB']);

// oxlint-disable-next-line no-control-regex -- the standard separates its elements by control characters
const SEPARATORS = /[\r\n\x1c-\x1f]+/;
const BEGINS_WITH_ELEMENT = /^D[A-D][A-Z]/;
/** "DL" or "ID", which opens a subfile, with the subfile's first code right behind it. */
const DESIGNATOR = /(?:^|[A-Z\d])(?:DL|ID)(?=D[A-Z]{2})/;
/** Fewer codes than this are taken for chance, in a line as in a text. */
const ENOUGH_CODES = 3;

type Element = readonly [code: string, value: string];

/** The line from its first element on: a subfile's first element shares a line with the header. */
function extractSubfile(line: string): string {
  // Or the "ID" in "DCSMIDDLETON" would open a subfile, and take the last name with it.
  if (KNOWN.has(line.slice(0, 3))) return line;
  const designator = DESIGNATOR.exec(line);
  if (designator) return line.slice(designator.index + designator[0].length);
  if (!/^ANSI\s/.test(line)) return line;
  const firstCode = line.search(/D[A-Z]{2}/);
  return firstCode < 0 ? '' : line.slice(firstCode);
}

function singleElement(line: string): Element[] {
  return /^(?!ANS)[A-Z]{3}/.test(line) ? [[line.slice(0, 3), line.slice(3)]] : [];
}

/** The elements of a line in which they run together, or null when it is no such line. */
function extractCompactElements(line: string): Element[] | null {
  const starts: number[] = [];
  for (let at = 0; at < line.length; at++) if (COMPACT.has(line.slice(at, at + 3))) starts.push(at);
  if (starts.length < ENOUGH_CODES) return null;
  return starts.map((at, index) => [line.slice(at, at + 3), line.slice(at + 3, starts[index + 1])]);
}

/** Every element of a licence's text. Of a code that comes twice, the first value counts. */
export function readAamvaElements(text: string): AamvaElements {
  const lines = text.split(SEPARATORS).filter((line) => line.length >= 4);
  // Where the separators came through, codes inside a value are chance: "DADDAVID" holds DAD, DDA and DAV.
  const isSeparated = lines.filter((line) => BEGINS_WITH_ELEMENT.test(line)).length >= ENOUGH_CODES;

  function elementsOf(line: string): Element[] {
    if (isSeparated && BEGINS_WITH_ELEMENT.test(line)) return singleElement(line);
    const subfile = extractSubfile(line);
    return extractCompactElements(subfile) ?? singleElement(subfile);
  }

  const elements: AamvaElements = {};
  for (const [code, value] of lines.flatMap(elementsOf)) if (value.trim()) elements[code] ??= value.trim();
  return elements;
}
