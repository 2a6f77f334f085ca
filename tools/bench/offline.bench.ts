import { testDevice } from '@brivel/device/testing';
import {
  acceptOfflineCash,
  ensureOfflineEpisode,
  nativeCashRows,
  nativeCashSummaries,
  offlineOrderQueue,
  synchronizeNativeCash,
} from '@brivel/offline';
import { answeringDialogs, CASH_RECEIVED, cashRequest, ENABLE_OFFLINE } from '@brivel/offline/testing';
import { startTestService } from '../test-service';
import { openOfflineRegister } from '../test-service/offline-register';
import { medianMs, type BenchRow } from './measure';

const SALES_IN_A_DAY = 5000;
const SAMPLE = 100;

/** A day without a connection on a real ledger file, and its upload over real HTTP. */
export async function rows(): Promise<BenchRow[]> {
  const service = await startTestService();
  try {
    let sold = 0;
    const sell = () => answeringDialogs(acceptOfflineCash(cashRequest(`pos:${sold++}`)), CASH_RECEIVED);
    async function startDay(): Promise<void> {
      testDevice.reset();
      await openOfflineRegister(service);
      await answeringDialogs(ensureOfflineEpisode(), ENABLE_OFFLINE);
      sold = 0;
    }

    // On a ledger that is thrown away: cold code would make the first sale look dear, and the last one cheap.
    await startDay();
    await medianMs(sell, 1000);

    await startDay();
    const first = await medianMs(sell, SAMPLE);
    const soldBySample = sold;
    for (let left = SALES_IN_A_DAY - 2 * soldBySample; left > 0; left--) await sell();
    const last = await medianMs(sell, SAMPLE);
    const listing = await medianMs(nativeCashRows, 9);
    const summarizing = await medianMs(nativeCashSummaries, 9);
    const finding = await medianMs(() => offlineOrderQueue.findOfflineOrder(-sold));
    const counting = await medianMs(() =>
      Promise.all([offlineOrderQueue.getPendingCount(), offlineOrderQueue.getFailedCount()]),
    );

    const start = performance.now();
    for (let left = sold; left > 0;) {
      const { processed, failed } = await synchronizeNativeCash();
      if (failed > 0 || processed === 0) throw new Error(`The upload stopped with ${left} sales left.`);
      left -= processed;
    }
    const upload = (performance.now() - start) / sold;

    return [
      {
        name: 'The 5,000th offline cash sale',
        value: last,
        unit: 'ms',
        aim: 2 * first,
        beside: { name: 'the first', value: first },
      },
      { name: 'List a ledger of 5,000 cash sales', value: listing, unit: 'ms' },
      { name: 'List 5,000 cash sales for the device work screen', value: summarizing, unit: 'ms' },
      { name: 'Find one of 5,000 cash sales for its receipt', value: finding, unit: 'ms' },
      { name: "The banner's counts over 5,000 cash sales", value: counting, unit: 'ms' },
      { name: 'Upload one of 5,000 cash sales', value: upload, unit: 'ms' },
      {
        name: 'A pass with nothing due among 5,000 cash sales',
        value: await medianMs(synchronizeNativeCash),
        unit: 'ms',
      },
    ];
  } finally {
    await service.close();
    testDevice.reset();
  }
}
