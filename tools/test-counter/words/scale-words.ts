import type { Socket } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { type Choice, inForms } from './form';

/** Of a line and its end. */
const LINES: readonly Choice<string>[] = [
  {
    'counter-scale-kilograms': (line) =>
      line.replace(/([\d.]+)(\s+)g\b/, (_, grams, gap) => `${(Number(grams) / 1000).toFixed(5)}${gap}kg`),
  },
  { 'counter-scale-capitals': (line) => line.replace(/\bk?g\b/, (unit) => unit.toUpperCase()) },
  {
    'counter-scale-no-padding': (line) => line.replace(/^ +/, '').replace(/ {2,}/g, ' '),
    'counter-scale-brackets': (line) => line.replace(/^( +)(\S+ +k?g)\b/i, '$1[$2]'),
    // "-00005.00" is "-     5.00".
    'counter-scale-sign-apart': (line) =>
      line.replace(/( *)([+-])(0*)(?=\d)/, (_, gap: string, sign: string, zeros: string) =>
        sign.padEnd(gap.length + zeros.length + 2),
      ),
  },
  {
    'counter-scale-cr': (line) => line.replace('\r\n', '\r'),
    'counter-scale-lf': (line) => line.replace('\r\n', '\n'),
    'counter-scale-blank-lines': (line) => `${line}\r\n`,
  },
  { 'counter-scale-twice': (line) => line + line },
];

interface Pace {
  /** Of the pieces in which an answer comes. */
  readonly characters: (answer: string) => number;
  readonly restMs: number;
  /** Longer than the register waits before it asks again. */
  readonly lateMs?: number;
}

const AT_ONCE: Pace = { characters: ({ length }) => length, restMs: 0 };

const PACES: Readonly<Record<string, Pace>> = {
  'counter-scale-late': { ...AT_ONCE, lateMs: 450 },
  'counter-scale-halves': { characters: ({ length }) => Math.ceil(length / 2), restMs: 40 },
  'counter-scale-bytes': { characters: () => 1, restMs: 1 },
};

/** Two answers come as one. */
const JOINED = { 'counter-scale-joined': true };

export const scaleChoices = [...LINES, PACES, JOINED];

/** Sends a scale's answer over its connection. */
export function createScaleVoice(names: readonly string[]): (socket: Socket, line: string) => void {
  const pace = Object.entries(PACES).find(([name]) => names.includes(name))?.[1] ?? AT_ONCE;
  const isJoined = Object.keys(JOINED).some((name) => names.includes(name));
  const heldBack = new WeakMap<Socket, string>();
  const saying = new WeakMap<Socket, Promise<void>>();

  async function say(socket: Socket, answer: string): Promise<void> {
    const { characters, restMs, lateMs = 0 } = pace;
    if (lateMs > 0) await pause(lateMs);
    const size = characters(answer);
    for (let at = 0; at < answer.length && socket.writable; at += size) {
      socket.write(answer.slice(at, at + size));
      if (restMs > 0) await pause(restMs);
    }
  }

  return (socket, line) => {
    const answer = (heldBack.get(socket) ?? '') + inForms(`${line}\r\n`, LINES, names);
    if (isJoined && !heldBack.delete(socket)) return void heldBack.set(socket, answer);
    // Answers never mix, however slowly they come.
    saying.set(
      socket,
      (saying.get(socket) ?? Promise.resolve()).then(() => say(socket, answer)),
    );
  };
}
