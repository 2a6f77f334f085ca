import { errorMessage } from '@brivel/core/values';
import { printOnPaper } from '@brivel/receipts/testing/paper-printer';

export type PaperProtocol = Parameters<typeof printOnPaper>[1];

export interface Run {
  readonly text: string;
  readonly isBold: boolean;
  readonly isRed: boolean;
  readonly width: number;
  readonly height: number;
  readonly align: string;
  /** For a QR code or a barcode, whose `text` is what it holds. */
  readonly code?: 'qr' | 'barcode';
}

/** What a printer made of one job. */
export interface Paper {
  /** The words alone; a code is a line of its own, such as "[qr https://…]". */
  readonly text: string;
  readonly runs: readonly Run[];
  readonly drawerPulses: number;
  /** Why it is not whole. */
  readonly problem: string | null;
}

const PLAIN = { isBold: false, isRed: false, width: 1, height: 1, align: 'left' };
const COMMAND =
  /^<(reset|bold|plain|red|black|width|height|size|align|feed|drawer|qr|barcode|(?:full |other )?cut) ?(.*)>$/s;

/** A printer prints up to the first command that it can't follow. */
function readAsFarAsItGoes(bytes: Buffer, protocol: PaperProtocol) {
  let problem: string | null = null;
  for (let end = bytes.length; ; end--) {
    try {
      return { events: printOnPaper(bytes.subarray(0, end), protocol), problem };
    } catch (error) {
      problem ??= errorMessage(error, 'The bytes could not be read.');
    }
  }
}

export function paperOf(bytes: Buffer, protocol: PaperProtocol, isCut: boolean): Paper {
  const { events, problem } = readAsFarAsItGoes(bytes, protocol);
  const runs: Run[] = [];
  let style = PLAIN;
  let drawerPulses = 0;

  for (const event of events) {
    const [, command, value = ''] = COMMAND.exec(event) ?? [];
    if (!command) runs.push({ ...style, text: event });
    else if (command === 'qr' || command === 'barcode') runs.push({ ...style, text: value, code: command });
    else if (command === 'feed') runs.push({ ...PLAIN, text: '\n'.repeat(Number(value)) });
    else if (command === 'drawer') drawerPulses += 1;
    else if (command === 'reset') style = PLAIN;
    else if (command === 'bold' || command === 'plain') style = { ...style, isBold: command === 'bold' };
    else if (command === 'red' || command === 'black') style = { ...style, isRed: command === 'red' };
    else if (command === 'width' || command === 'height') style = { ...style, [command]: Number(value) };
    else if (command === 'align') style = { ...style, align: value };
    else if (command === 'size') {
      const [width = 1, height = 1] = value.split('x').map(Number);
      style = { ...style, width, height };
    }
  }

  const text = runs.map((run) => (run.code ? `[${run.code} ${run.text}]\n` : run.text)).join('');
  return { text, runs, drawerPulses, problem: isCut ? 'Cut off in the middle.' : problem };
}
