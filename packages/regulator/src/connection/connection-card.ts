import { brivelApi, readRldCatalogReconciliation } from '@brivel/api';
import { errorMessage, positiveIdOf } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import type { RldTransitionStatus } from '@brivel/records';
import { hasRldProductionConnection, RLD_PRODUCTION_CONNECTION_COPY as COPY } from '@brivel/sale-rules';
import { createCardWork, type RldConnectionParts } from './card-work';
import { cutover } from './cutover';
import { licenseActivities } from './license-activities';
import { profileRepair } from './profile-repair';
import { fetchReadiness } from './readiness';
import { followTypeMappings, typeValidators } from './type-validators';
import { fetchSavedStatus } from './saved-status';

export type RldConnection = ReturnType<typeof createRldConnection>;

/** One store's way to the regulator. Another store gets another, so that none is cut over on a neighbour's readiness. */
export function createRldConnection(parts: RldConnectionParts) {
  const card = createCardWork(parts);
  const { storeId } = parts;
  const api = brivelApi.cannabisCompliance;

  /** No screen tells a menu's number, so the store's own menu is proposed. Any other can be typed. */
  const proposeMenu = (): Promise<void> =>
    card.act({
      async steps(wait) {
        const menuId = positiveIdOf((await wait(brivelApi.workspace.fetchStoreById(storeId))).menuId);
        if (menuId !== null && !card.getState().catalogMenuText) card.setState({ catalogMenuText: String(menuId) });
      },
      failed: () => ({}),
    });

  /** A read that fails leaves the cutover locked. */
  function loadCutoverChecks(): void {
    if (!card.getState().catalogMenuText) void proposeMenu();
    void card.act({
      before: { readinessFailed: false },
      steps: (wait) => fetchReadiness(card, wait),
      failed: () => ({ readiness: null, readinessFailed: true }),
    });
    void card.act({
      async steps(wait) {
        card.setState({ reconciliation: readRldCatalogReconciliation(await wait(api.catalogReconciliation(storeId))) });
      },
      failed: () => ({ reconciliation: null }),
    });
  }

  const loadConnectionStatus = (): Promise<void> =>
    card.act({
      before: { loading: true, statusError: null, formOpen: false },
      async steps(wait) {
        const status = await wait(fetchSavedStatus(storeId));
        const { licenseProfile, catalogMenuId } = status;
        card.setState({
          status,
          declaredLicenseTypes: licenseProfile?.declaredLicenseTypes?.filter((code) => code !== 'UNKNOWN') ?? [],
          licenseNumberText: licenseProfile?.licenseNumber ?? '',
          catalogMenuText: catalogMenuId ? String(catalogMenuId) : '',
        });
        if (hasRldProductionConnection(status)) loadCutoverChecks();
        else card.setState({ readiness: null });
      },
      failed: (error) => ({ statusError: errorMessage(error, COPY.connectionStatusError) }),
      after: { loading: false },
    });

  const finishSetup = (status: RldTransitionStatus): Promise<void> =>
    card.act({
      before: { status, formOpen: false, actionError: null, readinessFailed: false },
      async steps(wait) {
        await fetchReadiness(card, wait);
        await card.tellHost(status);
      },
      failed: () => ({
        actionError: COPY.refreshAfterConnectError,
        readinessFailed: card.getState().readiness === null,
      }),
    });

  /** A setup whose answer was lost may have connected the store all the same. */
  function closeForm(saved: RldTransitionStatus | null): void {
    if (saved && hasRldProductionConnection(saved)) void finishSetup(saved);
    else card.setState({ formOpen: false, status: saved ?? card.getState().status });
  }

  /** The host has read the status anew. */
  function takeStatus(status: RldTransitionStatus | null): void {
    card.setState({ status });
    const { loading, readiness } = card.getState();
    if (hasRldProductionConnection(status) && !loading && !readiness) loadCutoverChecks();
  }

  return {
    getState: card.getState,
    subscribe: card.subscribe,
    ...licenseActivities(card),
    ...profileRepair(card),
    ...typeValidators(card),
    ...cutover(card),
    loadCutoverChecks,
    finishSetup,
    closeForm,
    openForm: (): void => card.setState({ formOpen: true }),
    takeStatus,

    start(): Stop {
      void loadConnectionStatus();
      const stopFollowing = followTypeMappings(card);
      return () => {
        card.close();
        stopFollowing();
      };
    },
  };
}
