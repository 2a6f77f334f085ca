import { readSync, writeSync } from 'node:fs';
import { ANSWERED, type Call, type Calls } from '../protocol';

const LINK = 3;
const NEWLINE = 10;
const unsent: string[] = [];
const chunk = Buffer.alloc(1 << 16);

function exchange(): string {
  const lines = Buffer.from(unsent.splice(0).join(''));
  for (let sent = 0; sent < lines.length;) sent += writeSync(LINK, lines, sent);

  const chunks: Buffer[] = [];
  do {
    const length = readSync(LINK, chunk);
    if (length === 0) throw new Error('The shop has gone.');
    chunks.push(Buffer.from(chunk.subarray(0, length)));
  } while (chunks.at(-1)?.at(-1) !== NEWLINE);
  return Buffer.concat(chunks).toString();
}

/** Blocks, so that nothing in the app depends on how fast this computer is. A kill is asked for, so loses no call. */
export function shop<Name extends keyof Calls>(name: Name, ...given: Parameters<Calls[Name]>): ReturnType<Calls[Name]> {
  unsent.push(`${JSON.stringify({ name, given, at: Date.now() } satisfies Call)}\n`);
  return JSON.parse(ANSWERED.includes(name) ? exchange() : 'null');
}
