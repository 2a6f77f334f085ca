import { createWriteChain, type WriteChain } from '@brivel/core';

/** Work of one key takes turns; work of different keys runs side by side. A key is forgotten once it is idle. */
export function createTurnsByKey() {
  const lines = new Map<string, { readonly inTurn: WriteChain; waiting: number }>();
  return <Result>(key: string, work: () => Promise<Result>): Promise<Result> => {
    const line = lines.get(key) ?? { inTurn: createWriteChain(), waiting: 0 };
    lines.set(key, line);
    line.waiting++;
    return line.inTurn(work).finally(() => {
      if (--line.waiting === 0) lines.delete(key);
    });
  };
}
