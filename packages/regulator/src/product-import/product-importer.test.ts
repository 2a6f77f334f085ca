/*
 * Checks the importer's order of work, its stops, retries and ownership of records, and the
 * wording of failures. `startJob` starts a job on hooks whose setups stay pending, and the test
 * ends them one by one with `end`, as a success or with an error. The list of ids sent then shows
 * what the importer started and when.
 */
import { ApiHttpError } from '@brivel/api';
import { settle } from '@brivel/api/testing';
import { expect, test, vi } from 'vitest';
import { createRldProductImporter, rldImportError, type RldProductImporterHooks } from '.';
import { pendingRecord, pendingRows, selectionOf } from './testing/rows';

const PAUSED = 'Import paused because the signed-in session changed.';

const refusal = (status: number, responseJson: object) =>
  new ApiHttpError({ method: 'POST', path: 'setup', status, responseJson });

/** A started job whose setups wait until the test ends them. */
function startJob(count: number, rename: (name: string) => string = (name) => name) {
  // An object, so that a test can change the session while the job runs.
  const session = { scope: 'one' };
  // Keyed by inventory id. A retry of the same product replaces the earlier entry.
  const open = new Map<number, (failure?: unknown) => void>();
  const sent: number[] = [];
  const hooks = {
    getScope: () => session.scope,
    importProduct: vi.fn<RldProductImporterHooks['importProduct']>((_, { inventoryId }) => {
      sent.push(inventoryId);
      return new Promise((resolve, reject) => open.set(inventoryId, (error) => (error ? reject(error) : resolve())));
    }),
    refresh: vi.fn<RldProductImporterHooks['refresh']>(async () => ({ deactivatedCount: 0 })),
    notify: vi.fn(),
    invalidate: vi.fn(),
    release: vi.fn(),
    prepare: async () => hooks.release,
  };
  const importer = createRldProductImporter(hooks);
  const rows = pendingRows(...Array.from({ length: count }, (_, index) => pendingRecord(70 + index)));
  const input = { storeId: 3, menuId: 1, selections: rows.map((row) => selectionOf(row, rename(row.productName))) };
  importer.start(input);

  // The first settling lets the setup be sent before it is ended, the second lets the importer
  // react. An id that was not sent is passed over silently.
  async function end(inventoryId: number, failure?: unknown): Promise<void> {
    await settle();
    open.get(inventoryId)?.(failure);
    await settle();
  }
  return { importer, hooks, input, session, sent, end };
}

test('the first product goes alone, then three at once; a retry sends only what failed', async () => {
  const { importer, hooks, input, sent, end } = startJob(5);
  await settle();
  importer.dismiss();
  // While the job runs, a dismissal has no effect and both a second start and a retry are refused.
  expect([importer.start(input), importer.retry(), importer.getSnapshot()?.dismissed]).toEqual([false, false, false]);
  expect(sent).toEqual([70]);

  await end(70, refusal(400, { message: 'Bad name.' }));
  // A 400 concerns the one product, so the job goes on, now with three at a time.
  expect(sent).toEqual([70, 71, 72, 73]);
  await end(72, refusal(400, { message: 'Bad type.' }));
  for (const id of [71, 73, 74]) await end(id);
  // Products 70 and 72 failed, and the summary quotes the one that failed first.
  expect(importer.getSnapshot()).toMatchObject({
    phase: 'error',
    processed: 5,
    message: '3 of 5 products imported. 2 need attention. Bad name.',
  });
  // The refresh gets the 3 products that were set up, not all 5.
  expect(hooks.refresh.mock.calls.map(([job]) => job.selections.length)).toEqual([3]);

  hooks.refresh.mockResolvedValue({ deactivatedCount: 1 });
  expect(importer.retry()).toBe(true);
  await settle();
  // Progress starts at the 3 products already set up, and only the two failed ones are sent again.
  expect([sent.slice(5), importer.getSnapshot()?.processed]).toEqual([[70, 72], 3]);
  for (const id of [70, 72]) await end(id);
  expect(hooks.notify.mock.lastCall).toMatchObject([
    {
      phase: 'complete',
      message:
        '5 products imported. Missing details will be requested when adding to cart. 1 cannabis product was turned inactive because it has no mapped RLD inventory/barcode.',
    },
  ]);
  // Once for each run, the failed one included.
  expect(hooks.release).toHaveBeenCalledTimes(2);
});

test('after a stop nothing more starts, what was under way counts, and a dismissed job gives its rest back', async () => {
  const { importer, sent, end } = startJob(6);
  await end(70);
  // Products 72 and 73 are under way at this point. They still end and count, which with 70 makes
  // three, while 74 and 75 are never sent and share the message of 71.
  await end(71, refusal(429, { message: 'Slow down.' }));
  for (const id of [72, 73]) await end(id);
  expect(sent).toEqual([70, 71, 72, 73]);
  expect(importer.getSnapshot()).toMatchObject({
    message: '3 of 6 products imported. 3 need attention. Slow down.',
    failures: [71, 74, 75].map((inventoryId) => ({ inventoryId, message: 'Slow down.' })),
  });

  // Product 70 was set up, 75 is in the job but was not, and 99 was never part of it. After the
  // dismissal only 70 stays owned, so the others can be offered again.
  const owned = () => [70, 75, 99].filter((id) => importer.ownsPending(3, 1, id));
  expect([owned(), importer.ownsPending(3, 2, 70)]).toEqual([[70, 75], false]);
  importer.dismiss();
  expect(owned()).toEqual([70]);
});

// The new name differs from the regulator's, so the final message also counts one rename.
test('when only the refresh failed, a retry sets nothing up again', async () => {
  const { importer, hooks, sent, end } = startJob(1, () => 'Gelato');
  hooks.refresh.mockRejectedValueOnce(new Error('No catalog.'));
  await end(70);
  expect(importer.getSnapshot()).toMatchObject({ phase: 'error', succeeded: 1, message: 'No catalog.' });

  // The queue is empty this time, so the run goes straight on to the refresh.
  importer.retry();
  await importer.whenIdle();
  expect([sent, importer.getSnapshot()?.message]).toEqual([
    [70],
    '1 product imported. 1 product name updated. Missing details will be requested when adding to cart.',
  ]);
});

test('another sign-in pauses the job, without a word to the new person and without a retry', async () => {
  const { importer, hooks, session, sent, end } = startJob(3);
  await settle();
  session.scope = 'two';
  // The setup itself succeeds, but the session has changed by then, so it does not count and the
  // other two are not sent.
  await end(70);
  expect(importer.getSnapshot()).toMatchObject({ phase: 'error', succeeded: 0, message: PAUSED });
  expect([sent, hooks.notify.mock.calls, hooks.refresh.mock.calls, importer.retry()]).toEqual([[70], [], [], false]);
});

// The first text differs from the pattern in case and still matches. The second comes with a 403,
// which would stop the job without the mapping text. In the fourth a plain error keeps its own
// message, and the last, a bare string, gets the general one.
test.each([
  [refusal(400, { message: 'Production DAV2I products require a price.' }), /^This server still requires/, true],
  [
    refusal(403, { message: 'RLD cannabis type or package quantity cannot be mapped to a purchase-limit bucket' }),
    /^This product needs a purchase-limit mapping/,
    false,
  ],
  [refusal(500, { message: 'No key.', code: 'INTERNAL_CONFIGURATION_ERROR' }), /^No key\.$/, true],
  [new Error('No route.'), /^No route\.$/, false],
  ['odd', /^The product could not be imported\.$/, false],
])('failure %# is put into words, and stops the job or not', (error, words, stop) => {
  expect(rldImportError(error)).toEqual({ message: expect.stringMatching(words), stop });
});
