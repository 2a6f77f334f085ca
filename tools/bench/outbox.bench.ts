import { checkoutPayloadForTest } from '@brivel/api/testing';
import { testDevice } from '@brivel/device/testing';
import { offlineOrderQueue, syncProcessor } from '@brivel/offline';
import { startTestService } from '../test-service';
import { openOfflineRegister } from '../test-service/offline-register';
import { medianMs, type BenchRow } from './measure';

const TICKETS = 500;
const SAMPLE = 20;

/** Tickets saved without a connection, and their replay over real HTTP. Each change rewrites the whole list. */
export async function rows(): Promise<BenchRow[]> {
  const service = await startTestService();
  try {
    await openOfflineRegister(service);
    let saved = 0;
    const save = () =>
      offlineOrderQueue.saveOrderOffline(
        checkoutPayloadForTest({ storeId: 1, clientOrderKey: `pos:${saved++}` }),
        'save',
      );

    const first = await medianMs(save, SAMPLE);
    for (let left = TICKETS - 2 * saved; left > 0; left--) await save();
    const last = await medianMs(save, SAMPLE);
    const listing = await medianMs(() => offlineOrderQueue.getQueue(), 9);

    const start = performance.now();
    const { processed } = await syncProcessor.startSync();
    if (processed !== saved) throw new Error(`The replay stopped with ${saved - processed} tickets left.`);
    const replay = (performance.now() - start) / saved;

    return [
      { name: 'The 500th ticket saved offline', value: last, unit: 'ms', beside: { name: 'the first', value: first } },
      { name: 'List an outbox of 500 tickets', value: listing, unit: 'ms' },
      { name: 'Replay one of 500 tickets', value: replay, unit: 'ms' },
    ];
  } finally {
    await service.close();
    testDevice.reset();
  }
}
