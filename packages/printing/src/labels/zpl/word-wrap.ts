// The printer's font isn't known here, so widths are estimates. They count in twentieths of the font's height, as whole
// numbers, so that a line that fits exactly doesn't break on a rounding error.

const WIDE = 'MWmw@%';
const NARROW = "ilI1.,:;'!| ";

type Advance = (character: string) => number;

const generous: Advance = (character) => (WIDE.includes(character) ? 20 : NARROW.includes(character) ? 8 : 15);

const tight: Advance = (character) => {
  if (WIDE.includes(character)) return 17;
  if (NARROW.includes(character)) return 5;
  return /[A-Z]/.test(character) ? 13 : 10;
};

function twentiethsOf(advance: Advance, text: string): number {
  let twentieths = 0;
  for (const character of text) twentieths += advance(character);
  return twentieths;
}

function fitsBy(advance: Advance, font: number, width: number) {
  return (text: string) => twentiethsOf(advance, text) * font <= width * 20;
}

export const textWidth = (text: string, font: number): number => (twentiethsOf(generous, text) * font) / 20;

const wordsOf = (text: string) => text.split(/\s+/).filter(Boolean);

export const fitsWidth = (text: string, font: number, width: number): boolean => fitsBy(generous, font, width)(text);

/** Runs of white space, line breaks too, become one blank. A word wider than a line breaks between characters. */
export function wrapLabelText(text: string, font: number, width: number): string[] {
  const fits = fitsBy(generous, font, width);
  const lines: string[] = [];
  let line = '';
  function breakLine(): void {
    lines.push(line.trim());
    line = '';
  }

  for (const word of wordsOf(text)) {
    // The line already ends in a blank, so a word needs room for two.
    if (line && !fits(`${line} ${word}`)) breakLine();
    for (const character of word) {
      if (!fits(line + character)) breakLine();
      line += character;
    }
    line += ' ';
  }
  if (line) breakLine();
  return lines;
}

/** Closer to the real font: the ElmCove stock has room for the warnings only when its lines are full. */
export function wrapCorbelleLabelText(text: string, font: number, width: number): string[] {
  const fits = fitsBy(tight, font, width);
  const lines: string[] = [];
  let line = '';
  function makeRoomFor(next: string): void {
    if (!line || fits(line + next)) return;
    lines.push(line);
    line = '';
  }

  for (const word of wordsOf(text)) {
    makeRoomFor(` ${word}`);
    if (line) line += ' ';
    for (const character of word) {
      makeRoomFor(character);
      line += character;
    }
  }
  return line ? [...lines, line] : lines;
}
