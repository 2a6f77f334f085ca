import { savedStartData } from '@brivel/catalog';
import { preparedOfflineOperator } from '../operator';

export interface OfflineReadiness {
  readonly ready: boolean;
  /** In words for the cashier. */
  readonly missing: readonly string[];
}

async function getReadiness(): Promise<OfflineReadiness> {
  const saved = await savedStartData.loadWithReadiness();
  if (!saved) return { ready: false, missing: ['No bootstrap snapshot saved'] };

  const { snapshot, isPrepared } = saved;
  const store = snapshot.storeContext;
  const needs: [name: string, present: unknown][] = [
    ['Store context', store],
    ['Categories', snapshot.categories.length],
    ['Complete menu', snapshot.initialProductsComplete && snapshot.initialProducts.length],
    ['Product options and checkout fields', isPrepared],
    // A secure store that can't be read authorizes nobody.
    ['Unexpired offline operator authorization', await preparedOfflineOperator().catch(() => null)],
    ['Payment methods', store?.paymentCapabilities?.length],
    ['Order types', store?.orderTypes?.length],
  ];
  const missing = needs.filter(([, present]) => !present).map(([name]) => name);
  return { ready: missing.length === 0, missing };
}

/** The register's start data, kept for a start without a connection. */
export const offlineBootstrap = {
  save: savedStartData.save,
  load: savedStartData.load,
  clear: savedStartData.clear,
  getReadiness,
  isReady: async (): Promise<boolean> => (await getReadiness()).ready,
};
