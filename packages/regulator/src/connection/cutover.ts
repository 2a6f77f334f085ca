import { brivelApi, readRldCatalogReconciliation, readRldConnectionCheck } from '@brivel/api';
import { errorMessage, positiveIdOf } from '@brivel/core/values';
import { RLD_PRODUCTION_CONNECTION_COPY as COPY } from '@brivel/sale-rules';
import type { RldConnectionState } from './card-state';
import type { CardWork, Wait } from './card-work';
import { fetchReadiness, roomsOf } from './readiness';
import { fetchSavedStatus } from './saved-status';

export const canStageCatalog = ({ actionsBusy, catalogMenuText, status }: RldConnectionState): boolean =>
  !actionsBusy && catalogMenuText !== '' && status?.inventoryAvailability === 'AVAILABLE';

export const canScheduleCutover = ({ actionsBusy, readiness, reconciliation }: RldConnectionState): boolean =>
  !actionsBusy && readiness?.status === 'READY' && reconciliation?.snapshotId != null && reconciliation.ambiguous <= 0;

export function cutover(card: CardWork) {
  const { storeId } = card;
  const api = brivelApi.cannabisCompliance;

  const run = (failure: string, steps: (wait: Wait) => Promise<void>): Promise<void> =>
    card.act({
      before: { actionsBusy: true, actionError: null },
      steps,
      failed: (error) => ({ actionError: errorMessage(error, failure) }),
      after: { actionsBusy: false },
    });

  async function stageCatalog(): Promise<void> {
    const { catalogMenuText, deferPricing } = card.getState();
    const menuId = positiveIdOf(catalogMenuText);
    if (menuId === null) return;
    await run('Catalog staging failed.', async (wait) => {
      const staged = await wait(api.stageCatalogReconciliation(storeId, menuId, deferPricing));
      card.setState({ reconciliation: readRldCatalogReconciliation(staged) });
      card.setState({ status: await wait(fetchSavedStatus(storeId)) });
      await fetchReadiness(card, wait);
    });
  }

  const refreshReadiness = (): Promise<void> =>
    run(COPY.readinessError, async (wait) => {
      card.setState({ connectionCheck: readRldConnectionCheck(await wait(api.checkProductionConnection(storeId))) });
      const rooms = roomsOf(card.getState().status).map((room) => api.refreshProductionInventory(storeId, room));
      await wait(Promise.all([...rooms, api.refreshProductionDeliveryOptions(storeId)]));
      await fetchReadiness(card, wait);
    });

  async function scheduleCutover(): Promise<void> {
    if (!canScheduleCutover(card.getState())) return;
    const { status: shown, reconciliation } = card.getState();
    // Past the state's cutoff there is nothing left to wait for.
    const activateNow = !shown?.biotrackAllowed;
    await run(COPY.cutoverError, async (wait) => {
      const reply = await wait(
        api.activateProduction(storeId, activateNow, shown?.transitionVersion, reconciliation?.snapshotId),
      );
      const status = reply ?? (await wait(fetchSavedStatus(storeId)));
      card.setState({ status });
      await fetchReadiness(card, wait);
      await card.tellHost(status);
    });
  }

  return {
    stageCatalog,
    refreshReadiness,
    scheduleCutover,
    typeCatalogMenu: (text: string): void => card.setState({ catalogMenuText: text.replace(/\D/g, '') }),
    setDeferPricing: (deferPricing: boolean): void => card.setState({ deferPricing }),
  };
}
