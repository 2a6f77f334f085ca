import { setTimeout as sleep } from 'node:timers/promises';
import type { CDPSession } from 'playwright-core';
import { cashierAt } from '../../tests/browser/support/sale';
import { atBuiltRegister } from './built-register';
import type { BenchRow } from './measure';
import { lendHands } from './page-hands';
import { sell } from './sell';

const FIRST = 100;
const ALL = 1000;
/** Longer than a toast stays. */
const REST_MS = 8000;
/** Of the scripts' own data, for what happens to be under way. */
const DATA_NOISE = 1.02;
/** A heap snapshot's types for the engine's compiled code and for the browser's own records, such as elements. */
const NOT_DATA = new Set(['code', 'native', 'synthetic', 'hidden']);

interface HeapSnapshot {
  readonly snapshot: {
    readonly meta: { readonly node_fields: readonly string[]; readonly node_types: readonly [readonly string[]] };
  };
  /** `node_fields` of the first node, then of the next. */
  readonly nodes: readonly number[];
}

/** The bytes of what the scripts hold: objects, lists, functions, texts. */
async function dataInHeap(session: CDPSession): Promise<number> {
  const chunks: string[] = [];
  const keep = ({ chunk }: { chunk: string }) => void chunks.push(chunk);
  session.on('HeapProfiler.addHeapSnapshotChunk', keep);
  await session.send('HeapProfiler.takeHeapSnapshot');
  session.off('HeapProfiler.addHeapSnapshotChunk', keep);

  const { snapshot, nodes }: HeapSnapshot = JSON.parse(chunks.join(''));
  const { node_fields: fields, node_types: types } = snapshot.meta;
  const [type, size] = [fields.indexOf('type'), fields.indexOf('self_size')];
  let bytes = 0;
  for (let node = 0; node < nodes.length; node += fields.length) {
    if (!NOT_DATA.has(types[0][nodes[node + type] ?? 0] ?? '')) bytes += nodes[node + size] ?? 0;
  }
  return bytes;
}

async function heldByPage(session: CDPSession) {
  await sleep(REST_MS);
  // What one collection frees may be all that held something else.
  for (let pass = 0; pass < 3; pass++) await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  const { nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
  return { heap: usedSize / 1e6, data: (await dataInHeap(session)) / 1e6, nodes, listeners: jsEventListeners };
}

/** Cash sales through the real screens, each with its receipt, in a page that is never reloaded. Takes minutes. */
export const rows = (): Promise<BenchRow[]> =>
  atBuiltRegister(async (register) => {
    const { page } = register;
    await page.emulateMedia({ reducedMotion: 'reduce' });
    await lendHands(page);
    await cashierAt(page).chooseTable('1');
    const session = await page.context().newCDPSession(page);

    const firstEach = await sell(register, FIRST);
    const first = await heldByPage(session);
    await sell(register, ALL - 2 * FIRST);
    const lastEach = await sell(register, FIRST);
    const last = await heldByPage(session);

    const row = (name: string, of: keyof typeof last, unit: string, noise: number | null = 1) => ({
      name: `After 1,000 sales in one page: ${name}`,
      value: last[of],
      unit,
      aim: noise === null ? undefined : first[of] * noise,
      beside: { name: 'after 100', value: first[of] },
    });
    return [
      row('memory, without compiled code', 'data', 'MB', DATA_NOISE),
      // It grows for hundreds of sales: each function that runs once a sale is compiled when it has run often enough.
      row('memory, with compiled code', 'heap', 'MB', null),
      row('listeners', 'listeners', ''),
      row('nodes, also detached ones', 'nodes', ''),
      {
        name: 'One of the last 100 sales',
        value: lastEach,
        unit: 'ms',
        beside: { name: 'the first', value: firstEach },
      },
    ];
  });
