import { closeSync, fsyncSync, openSync, writeSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { startApp } from '../../tests/browser/support';
import { medianMs, type BenchRow } from './measure';

const rootView = fileURLToPath(new URL('../../tests/browser/fixtures/device-view.tsx', import.meta.url));

/** What the disk allows a write that has to outlast a pulled plug. */
async function flushesPerSecond(folder: string): Promise<number> {
  const file = openSync(join(folder, 'bare'), 'w');
  const ms = await medianMs(() => {
    writeSync(file, 'x'.repeat(200));
    fsyncSync(file);
  });
  closeSync(file);
  return 1000 / ms;
}

/** Runs in the page. In batches, because a page's clock is too coarse for one call. */
async function measureInPage() {
  const { storage, sqlite } = window.device;
  const value = 'x'.repeat(200);
  let serial = 0;
  async function msEach(work: () => Promise<unknown>): Promise<number> {
    const batches: number[] = [];
    while (batches.length < 9) {
      const start = performance.now();
      for (let call = 0; call < 50; call += 1) await work();
      batches.push((performance.now() - start) / 50);
    }
    return batches.sort((a, b) => a - b)[4] ?? Number.NaN;
  }

  const database = await sqlite.open('bench.db');
  await database.execute('CREATE TABLE sales (id INTEGER PRIMARY KEY, body TEXT)');
  const insert = 'INSERT INTO sales (body) VALUES (?)';
  return {
    roundTrip: await msEach(() => storage.getItem('absent')),
    storage: await msEach(() => storage.setItem(`key-${serial++}`, value)),
    alone: await msEach(() => database.execute(insert, [value])),
    together: await database.transaction((transaction) => msEach(() => transaction.execute(insert, [value]))),
  };
}

export async function rows(): Promise<BenchRow[]> {
  const app = await startApp({ rootView });
  try {
    const ms = await (await app.openPage()).evaluate(measureInPage);
    const beside = { name: 'write and flush a file', value: await flushesPerSecond(app.dataDir) };
    return [
      { name: 'Round trip from the page to the device host', value: ms.roundTrip, unit: 'ms' },
      { name: 'Storage writes from the page', value: 1000 / ms.storage, unit: '/s', beside },
      { name: 'SQLite writes from the page, each committed', value: 1000 / ms.alone, unit: '/s', beside },
      { name: 'SQLite writes from the page, in one transaction', value: 1000 / ms.together, unit: '/s' },
    ];
  } finally {
    await app.stop();
  }
}
