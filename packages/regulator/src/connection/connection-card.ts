import { brivelApi, readRldCatalogReconciliation } from '@brivel/api';
import { errorMessage } from '@brivel/core/values';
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

  /** A read that fails leaves its section hidden, and the cutover locked. */
  function loadCutoverChecks(): void {
    void card.act({ steps: (wait) => fetchReadiness(card, wait), failed: () => ({ readiness: null }) });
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
      before: { status, formOpen: false, actionError: null },
      async steps(wait) {
        await fetchReadiness(card, wait);
        await card.tellHost(status);
      },
      failed: () => ({ actionError: COPY.refreshAfterConnectError }),
    });

  return {
    getState: card.getState,
    subscribe: card.subscribe,
    ...licenseActivities(card),
    ...profileRepair(card),
    ...typeValidators(card),
    ...cutover(card),
    finishSetup,
    openForm: (): void => card.setState({ formOpen: true }),
    closeForm: (saved: RldTransitionStatus | null): void =>
      card.setState({ formOpen: false, status: saved ?? card.getState().status }),
    /** The host has read the status anew. */
    takeStatus: (status: RldTransitionStatus | null): void => card.setState({ status }),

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
