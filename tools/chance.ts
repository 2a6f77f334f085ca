import { createHash } from 'node:crypto';

export type Chance = ReturnType<typeof createChance>;

/** The same names give the same draws. */
export function createChance(...names: readonly (string | number)[]) {
  let state = createHash('sha256').update(names.join('/')).digest().readUInt32LE();

  function fraction(): number {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  }

  const between = (least: number, most: number): number => least + Math.floor(fraction() * (most - least + 1));

  function pick<Item>(items: readonly Item[]): Item {
    const item = items[between(0, items.length - 1)];
    if (item === undefined) throw new Error('There is nothing to pick from.');
    return item;
  }

  return { fraction, between, pick, oneIn: (times: number): boolean => between(1, times) === 1 };
}
