import { textOf } from '@brivel/core/values';
import type { GuestRecord } from '@brivel/records';
import { andParameter, encoded, Endpoint, type Id, path } from '../../paths';
import { NO_BODY, operations, type ServiceCalls, STAFF_WAITS, whenNotFound } from '../support';

export interface CheckInQuery {
  readonly fromMillis: number;
  readonly toMillis: number;
  readonly pageSize: number;
  readonly pageIndex: number;
  readonly storeId?: Id | null;
}

export interface GuestCheckInRequest {
  readonly userModel: GuestRecord;
  /** Epoch milliseconds. */
  readonly checkInTime: number;
  readonly tableNumber: Id | null;
  readonly checkOutTime: number | null;
}

export interface OnlineOrderingBanRequest {
  readonly customerUserId: number;
  readonly ban: boolean;
  readonly reason?: string;
}

const ORDERS = { domain: 'orders' } as const;

/** Guests at the door: check-ins, their earlier orders, bans and marketing subscriptions. */
export function frontDeskOperations(api: ServiceCalls) {
  return operations({
    fetchGuestCount: (storeId: Id, profileStatus?: string | null) =>
      api.get(
        profileStatus
          ? path`user/customer/count?storeId=${storeId}&profileStatus=${encoded(profileStatus)}`
          : path`user/customer/count?storeId=${storeId}`,
      ),
    fetchCheckInGuests: ({ fromMillis, toMillis, pageSize, pageIndex, storeId }: CheckInQuery) =>
      api.get(
        path`user/check-in?from=${fromMillis}&to=${toMillis}&size=${pageSize}&page=${pageIndex}` +
          andParameter('storeId', storeId),
      ),
    fetchCheckInGuestsCount: () => api.get('user/check-in/count'),
    checkInGuest: (checkIn: GuestCheckInRequest, idempotencyKey?: string) =>
      api.post('user/check-in', checkIn, { idempotencyKey, ...STAFF_WAITS }),
    removeCheckInGuest: (checkInId: Id) => api.patch(path`user/check-in/out/${checkInId}`, {}),
    deleteCheckInSession: (checkInId: Id) => api.delete(path`user/check-in/${checkInId}`),
    /** A blank table number takes the guest off the table. */
    updateCheckInTableNumber(checkInId: Id, tableNumber?: Id | null) {
      const table = textOf(tableNumber);
      return api.patch(path`user/check-in/${checkInId}/${encoded(table.trim() ? table : '')}`, {});
    },
    setCustomerOnlineOrderingBan: (ban: OnlineOrderingBanRequest) =>
      api.post('user/customer/online-ordering-ban', ban, STAFF_WAITS),

    fetchOrdersByCustomerId: (customerId: Id) => api.get(Endpoint.ORDER_BY_CUSTOMER_ID(customerId), ORDERS),
    fetchOrdersByMobileNumber: (mobileNumber: string) =>
      whenNotFound(api.get(Endpoint.ORDER_BY_MOBILE_SUMMARY(mobileNumber), ORDERS), () =>
        api.get(Endpoint.ORDER_BY_MOBILE(mobileNumber), ORDERS),
      ),

    fetchMarketingUnsubscribeTypesByMobile: (mobileNumber: string) =>
      api.get(path`marketing/unsubscribeTypes/${encoded(mobileNumber)}`),
    subscribeMarketingByMobile: (mobileNumber: string, type: string) =>
      api.put(path`marketing/subscribe/${encoded(mobileNumber)}/${encoded(type)}`, NO_BODY),
    unsubscribeMarketingByMobile: (mobileNumber: string, type: string) =>
      api.put(path`marketing/unsubscribe/${encoded(mobileNumber)}/${encoded(type)}`, NO_BODY),
  });
}
