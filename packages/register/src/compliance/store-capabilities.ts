import { brivelApi, type CannabisComplianceCapabilities } from '@brivel/api';
import type { CannabisRoomType } from '@brivel/records';
import type { RestaurantPosCannabisActions } from '../actions/actions.types';
import type { RegisterCore } from '../register-core';
import { isCannabisStore, storeIdOf } from '../state/store-facts';
import { askAgain } from './ask-again';

/** Whether the store may sell under the gap fallback, and from which room it dispenses. */
export function followStoreCapabilities(core: RegisterCore): RestaurantPosCannabisActions {
  const { reactor, getState, setState, stampTicket } = core;
  let askedStoreId: number | null = null;
  let isRoomChosen = false;
  let hasFailed = false;
  let retries = 0;

  function setGapSales(storeGapSalesEnabled: boolean | null): void {
    setState({ storeGapSalesEnabled });
    if (getState().ticket.cannabisGapSale) stampTicket({ cannabisGapSale: false });
  }

  function adopt(capabilities: CannabisComplianceCapabilities | null): void {
    setGapSales(capabilities?.gapSalesEnabled === true);
    const { lockedCannabisRoomType, ticket } = getState();
    const cannabisRoomType = capabilities?.defaultDispenseRoomType;
    if (cannabisRoomType && !lockedCannabisRoomType && !isRoomChosen && ticket.cart.length === 0) {
      stampTicket({ cannabisRoomType });
    }
  }

  function chooseRoom(room: CannabisRoomType): void {
    isRoomChosen = true;
    stampTicket({ cannabisRoomType: getState().lockedCannabisRoomType ?? room });
  }

  function retry(): void {
    if (!hasFailed) return;
    retries++;
    reactor.wake();
  }

  // Nothing can be sold without the answer, so a reload of the store asks again for one that failed.
  reactor.react(() => [getState().snapshot], retry);

  reactor.react(
    () => {
      const { snapshot, lockedCannabisRoomType } = getState();
      return [isCannabisStore(snapshot), storeIdOf(snapshot), core.isNetworkOnline(), lockedCannabisRoomType, retries];
    },
    (run, [isCannabis, storeId, online]) => {
      hasFailed = false;
      if (!isCannabis || !online || storeId === null) return setGapSales(isCannabis ? null : false);
      if (storeId !== askedStoreId) {
        askedStoreId = storeId;
        isRoomChosen = false;
        setGapSales(null);
      }
      brivelApi.cannabisCompliance.capabilities(storeId).then(
        (capabilities) => run.isCurrent() && adopt(capabilities),
        (error: unknown) => {
          if (!run.isCurrent()) return;
          hasFailed = true;
          setGapSales(null);
          askAgain(run, error, retry);
        },
      );
    },
  );

  reactor.react(
    () => [getState().lockedCannabisRoomType, getState().ticket.cannabisRoomType],
    (_, [locked, room]) => locked && locked !== room && chooseRoom(locked),
  );

  return { onCannabisRoomTypeChange: chooseRoom };
}
