// Tools for fixed-width paper. Widths count UTF-16 code units, which the printer receives one byte each.
import { clamp, trimmedText } from '@brivel/core/values';

/** Never cuts: a line as long as the width stays as it is. Any alignment but left and right centres. */
export function alignPlainLine(line: string, width: number, align?: string | null): string {
  if (align == null || align === 'left' || line.length >= width) return line;
  if (align === 'right') return line.padStart(width);
  return (' '.repeat(Math.floor((width - line.length) / 2)) + line).padEnd(width);
}

/** Breaks at blanks only: a word longer than the width (an address, a barcode) stands alone, unbroken. */
export function wrapTextToWidth(text: string, width: number): string {
  const lines: string[] = [];
  let line = '';
  for (const word of text.split(' ')) {
    if (line.length + 1 + word.length <= width) {
      line = line ? `${line} ${word}` : word;
    } else {
      if (line) lines.push(line);
      line = word;
    }
  }
  if (line) lines.push(line);
  return lines.join('\n');
}

/** Breaks at blanks where it can and inside a word where it must. An empty text gives one empty piece. */
export function breakTextToWidth(text: string, width: number): string[] {
  const pieces: string[] = [];
  let rest = compactText(text);
  while (rest.length > width) {
    const blank = rest.lastIndexOf(' ', width);
    const end = blank > 0 ? blank : width;
    pieces.push(rest.slice(0, end));
    rest = rest.slice(end).trimStart();
  }
  return [...pieces, rest];
}

export function marginLines(count?: number | null): string {
  return '\n'.repeat(clamp(count ?? 0, 0, 8));
}

export function repeatSeparatorChar(width: number, separator = '-'): string {
  return separator.repeat(Math.max(8, width));
}

/** Trimmed, with every run of white space made one blank. */
export function compactText(value: unknown): string {
  return trimmedText(value).replace(/\s+/g, ' ');
}

/** Left and right text at the two edges; too wide for that, they keep one blank and run over. */
export function twoColumnRow(left: string, right: string, width: number): string {
  return left + ' '.repeat(Math.max(1, width - left.length - right.length)) + right;
}

/** For the content of an element, not for an attribute. */
export function escapeHtmlText(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;');
}
