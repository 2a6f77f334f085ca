import { resetCoreState } from '@brivel/core/testing';
import { beforeEach, expect, test } from 'vitest';
import type { PrinterEntry } from './printer.types';
import { printersForJob, type PrinterJob } from './printers-for-job';
import { saveRoledPrinters } from './roled-printers';
import { saveTcpConfig } from './single-printer';

const entry = (id: string, fields: Partial<PrinterEntry> = {}): PrinterEntry => ({
  id,
  label: id,
  role: 'kitchen',
  transport: { kind: 'tcp', host: id, port: 9100 },
  ...fields,
});
const grill = entry('grill');
const front = entry('front', { role: 'both', openDrawer: true });
const bar = entry('bar', { role: 'receipt' });

const JOBS: readonly PrinterJob[] = ['sale_receipt', 'receipt', 'report', 'kitchen_ticket', 'drawer'];

beforeEach(resetCoreState);

test.each([
  ['a single printer does everything', true, [], ['single', 'single', 'single', 'single', 'single']],
  ['a kitchen printer beside it takes the tickets', true, [grill], ['single', 'single', 'single', 'grill', '']],
  [
    'the customers’ receipts stay with it all the same',
    true,
    [grill, front, bar],
    ['single', 'front bar', 'front bar', 'grill front', 'front'],
  ],
  [
    'without it, one printer gets them',
    false,
    [grill, bar, front],
    ['bar', 'bar front', 'bar front', 'grill front', 'front'],
  ],
])('%s', async (_, hasSingle, list, takers) => {
  if (hasSingle) await saveTcpConfig('single', 9100);
  await saveRoledPrinters(list);
  const chosen = await Promise.all(JOBS.map((job) => printersForJob(job)));
  expect(chosen.map(({ roled }) => roled?.map(({ id }) => id).join(' ') ?? 'single')).toEqual(takers);
});
