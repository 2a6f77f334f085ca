/** Values by their three-letter code. */
export type AamvaElements = Record<string, string>;

/** The codes that are recognised where a scanner has dropped the separators. */
export const COMPACT_CODES: readonly string[] = [
  'DAQ DCS DDE DAC DDF DAD DDG DCU DAE DBB DBC DAG DAH DAI DAJ DAK DCG',
  'DBJ DBA DBD DCF DCA DCB DCD DDB DAU DAV DAY DAZ DDK DDL DAW DCK DDA',
].flatMap((codes) => codes.split(' '));

const COMPACT = new Set(COMPACT_CODES);

/** What may follow a whole value and the blanks that fill it up: another code, the subfile of a state, or nothing. */
const NEXT = '(?=\\s*(?:D[A-D][A-Z]|Z[A-Z]Z|$))';
const NO_VALUE = new RegExp(`^${NEXT}`);
/** How the values of some codes begin. By this the height DAV is told from the name DAVIS, which spells the code too. */
const VALUE_FORMS = new Map(
  (
    [
      ['DBA DBB DBD DDB DAU DAV DAW', /^\s*\d/],
      ['DAK', /^\s*[A-Z]?\d/],
      ['DAY', new RegExp(`^(?:BL|BR|GR|HAZ|MAR|PNK|DIC|UNK|(?:BN|NONE)${NEXT})`)],
      ['DDF DDG DDK DDL', new RegExp(`^[01FMNTUY]${NEXT}`)],
      ['DDA', new RegExp(`^[01BFMNTUY]${NEXT}`)],
      ['DDE', new RegExp(`^[NTU]${NEXT}`)],
      ['DCA DCU DAE', new RegExp(`^(?:\\w{1,2}|III|\\d[A-Z]{2}|NONE|UNAVL)\\.?${NEXT}`, 'i')],
    ] as const
  ).flatMap(([codes, form]) => codes.split(' ').map((code) => [code, form] as const)),
);
const LAST_THEN_FIRST = new RegExp(`DDE[NTU]${NEXT}.*DDF[NTU]`);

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

const codeAt = (line: string, at: number) => line.slice(at, at + 3);

/**
 * The marks for cut-off names come in threes, mostly with the last name's before the first name's. By itself, or where
 * another one stands so, this code is the end of a name such as MADDEN.
 */
function mayMarkLastName(line: string, at: number): boolean {
  return LAST_THEN_FIRST.test(line) ? LAST_THEN_FIRST.test(line.slice(at)) : /DDF[NTU]/.test(line);
}

function beginsElement(line: string, at: number): boolean {
  const code = codeAt(line, at);
  if (!COMPACT.has(code)) return false;
  if (code === 'DDE' && !mayMarkLastName(line, at)) return false;
  const form = VALUE_FORMS.get(code);
  const rest = line.slice(at + 3);
  return !form || form.test(rest) || NO_VALUE.test(rest);
}

/** Where a line that has lost its separators seems to begin a new element. */
function findStarts(line: string): number[] {
  const starts: number[] = [];
  for (let at = 0; at < line.length; at++) if (beginsElement(line, at)) starts.push(at);
  // The end of a value and the code behind it may spell another code: LINDA and DAC give DAD.
  return starts.filter((at, index) => (starts[index + 1] ?? Infinity) >= at + 3);
}

const cutAt = (line: string, starts: readonly number[]) =>
  starts.map((at, index): Element => [codeAt(line, at), line.slice(at + 3, starts[index + 1])]);

/** The elements of a line in which they run together, or null when it is no such line. */
function extractCompactElements(line: string): Element[] | null {
  const starts = findStarts(line);
  if (starts.length < ENOUGH_CODES) return null;
  // A licence has each code once. Where a value spells it again, as CANDACE does, the longer value is the real one.
  const byLength = cutAt(line, starts)
    .map(([code, value], index) => ({ code, length: value.trim().length, at: starts[index] }))
    .sort((one, other) => one.length - other.length);
  const real = new Map(byLength.map(({ code, at }) => [code, at]));
  return cutAt(
    line,
    starts.filter((at) => real.get(codeAt(line, at)) === at),
  );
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
