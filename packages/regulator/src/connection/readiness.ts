import {
  brivelApi,
  hasConsumptionAreaLicense,
  readMissingInventoryIds,
  readRldPackageRecord,
  readRldProductionReadiness,
  type RldInventoryReply,
  type RldProductionReadiness,
} from '@brivel/api';
import { errorMessage } from '@brivel/core/values';
import type { CannabisRoomType, RldTransitionStatus } from '@brivel/records';
import type { CardWork, Wait } from './card-work';

export function roomsOf(status: RldTransitionStatus | null): CannabisRoomType[] {
  return hasConsumptionAreaLicense(status) ? ['retail', 'consumption'] : ['retail'];
}

/** Reports its own failure, beside the list. */
async function loadAffectedInventory(card: CardWork, readiness: RldProductionReadiness): Promise<void> {
  if (readiness.missingComplianceProfiles <= 0) {
    return card.setState({ affectedRecords: [], affectedError: null, affectedLoading: false, repairMessages: {} });
  }
  const api = brivelApi.cannabisCompliance;
  await card.act({
    before: { affectedLoading: true, affectedError: null },
    async steps(wait) {
      const stock = roomsOf(card.getState().status).map((room) => api.inventory(card.storeId, room));
      const [missing, rooms] = await wait(
        Promise.all([api.inventoryComplianceReadiness(card.storeId), Promise.all(stock)]),
      );
      const items = rooms.flatMap((room: RldInventoryReply | undefined) => room?.inventory ?? []);
      const byId = new Map(items.map((item) => [Number(item.inventoryId), item]));
      const affectedRecords = readMissingInventoryIds(missing).map((inventoryId) =>
        readRldPackageRecord(byId.get(inventoryId) ?? { inventoryId }),
      );
      card.setState({ affectedRecords, affectedError: null });
    },
    failed: (error) => ({ affectedError: errorMessage(error, 'Affected products could not be loaded.') }),
    after: { affectedLoading: false },
  });
}

export async function fetchReadiness(card: CardWork, wait: Wait): Promise<RldProductionReadiness> {
  const reply = await wait(brivelApi.cannabisCompliance.productionReadiness(card.storeId));
  const readiness = readRldProductionReadiness(reply);
  card.setState({ readiness });
  await wait(loadAffectedInventory(card, readiness));
  return readiness;
}
