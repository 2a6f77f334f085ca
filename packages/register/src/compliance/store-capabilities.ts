import { brivelApi } from '@brivel/api';
import type { CannabisRoomType } from '@brivel/records';
import type { RegisterCore } from '../register-core';
import { isCannabisStore, storeIdOf } from '../state/store-facts';
import { askAgain } from './ask-again';

/** Whether the store may sell under the gap fallback, and from which room it dispenses by itself. */
export function followStoreCapabilities(
  core: RegisterCore,
  takeStoreRoom: (storeId: number, room: CannabisRoomType | null) => void,
): void {
  const { reactor, getState, setState, stampTicket } = core;
  let askedStoreId: number | null = null;
  let hasFailed = false;
  let retries = 0;

  function setGapSales(storeGapSalesEnabled: boolean | null): void {
    setState({ storeGapSalesEnabled });
    if (getState().ticket.cannabisGapSale) stampTicket({ cannabisGapSale: false });
  }

  function retry(): void {
    if (!hasFailed) return;
    retries++;
    reactor.wake();
  }

  // Nothing can be sold without the answer, so every refresh asks again for one that failed, whatever else it finds.
  reactor.react(() => [core.isCovered()], retry);

  reactor.react(
    () => {
      const { snapshot } = getState();
      return [isCannabisStore(snapshot), storeIdOf(snapshot), core.isNetworkOnline(), retries];
    },
    (run, [isCannabis, storeId, online]) => {
      hasFailed = false;
      if (!isCannabis || !online || storeId === null) return setGapSales(isCannabis ? null : false);
      if (storeId !== askedStoreId) {
        askedStoreId = storeId;
        setGapSales(null);
      }
      brivelApi.cannabisCompliance.capabilities(storeId).then(
        (capabilities) => {
          if (!run.isCurrent()) return;
          setGapSales(capabilities?.gapSalesEnabled === true);
          takeStoreRoom(storeId, capabilities?.defaultDispenseRoomType ?? null);
        },
        (error: unknown) => {
          if (!run.isCurrent()) return;
          hasFailed = true;
          setGapSales(null);
          askAgain(run, error, retry);
        },
      );
    },
  );
}
