import { brivelApi, type RldPackageRecord } from '@brivel/api';
import { errorMessage } from '@brivel/core/values';
import { isRldProfilePriceDeferred, RLD_PRODUCTION_CONNECTION_COPY as COPY } from '@brivel/sale-rules';
import type { RldConnectionState } from './card-state';
import type { CardWork } from './card-work';
import { fetchReadiness } from './readiness';

const REPAIRS_AT_ONCE = 2;
const NOT_REPAIRED = 'This product could not be repaired. Check its DAV2I details and product type mapping.';

export const isRepairingProfiles = (state: RldConnectionState): boolean =>
  state.repairingInventoryId !== null || state.repairAllProgress !== null;

/** A record that lacks only a price is completed at the register. */
export const repairableRecords = ({ affectedRecords, repairMessages }: RldConnectionState): RldPackageRecord[] =>
  affectedRecords.filter(({ inventoryId }) => !isRldProfilePriceDeferred(repairMessages[inventoryId]));

export function profileRepair(card: CardWork) {
  const repair = (inventoryId: number) =>
    brivelApi.cannabisCompliance.repairInventoryComplianceProfile(card.storeId, inventoryId);

  const withMessage = (inventoryId: number, message: string | undefined) => ({
    repairMessages: { ...card.getState().repairMessages, [inventoryId]: message },
  });

  const without = (inventoryId: number) => ({
    affectedRecords: card.getState().affectedRecords.filter((record) => record.inventoryId !== inventoryId),
  });

  async function repairMissingProfile(inventoryId: number): Promise<void> {
    if (isRepairingProfiles(card.getState())) return;
    await card.act({
      before: { repairingInventoryId: inventoryId, ...withMessage(inventoryId, undefined) },
      async steps(wait) {
        await wait(repair(inventoryId));
        card.setState(without(inventoryId));
        await fetchReadiness(card, wait);
      },
      failed: (error) => withMessage(inventoryId, errorMessage(error, NOT_REPAIRED)),
      after: { repairingInventoryId: null },
    });
  }

  const outcomeOf = (inventoryId: number) =>
    repair(inventoryId).then(
      () => ({ inventoryId, failure: null }),
      (error: unknown) => ({
        inventoryId,
        failure: errorMessage(error, 'The compliance profile could not be repaired.'),
      }),
    );

  async function repairAllMissingProfiles(): Promise<void> {
    const targets = repairableRecords(card.getState()).map(({ inventoryId }) => inventoryId);
    const total = targets.length;
    if (isRepairingProfiles(card.getState()) || total === 0) return;
    await card.act({
      before: { repairAllProgress: { completed: 0, total }, repairMessages: {} },
      async steps(wait) {
        for (let done = 0; done < total; done += REPAIRS_AT_ONCE) {
          const outcomes = await wait(Promise.all(targets.slice(done, done + REPAIRS_AT_ONCE).map(outcomeOf)));
          for (const { inventoryId, failure } of outcomes) {
            card.setState(failure === null ? without(inventoryId) : withMessage(inventoryId, failure));
          }
          card.setState({ repairAllProgress: { completed: done + outcomes.length, total } });
        }
        await fetchReadiness(card, wait);
      },
      failed: (error) => ({ actionError: errorMessage(error, COPY.readinessError) }),
      after: { repairAllProgress: null },
    });
  }

  return { repairMissingProfile, repairAllMissingProfiles };
}
