/*
 * Lists the ways a business takes orders and turns them into the records that the register reads.
 * The lists hold pairs of name and kind, and an order type's id is its position plus one.
 * `orderTypeRecords` gives out those ids and `orderTypeModelOf` reads them back, so the two must
 * count alike.
 */
import { type DemoBusinessType, WEEKDAYS_FROM_MONDAY } from '@brivel/core';
import type { DemoOrderType, LocalDemoState } from '../commerce/state';

/** Of a business that sells over the counter. */
export const COUNTER_ORDER_TYPES: readonly DemoOrderType[] = [
  ['Retail', 'RETAIL'],
  ['Phone Pickup', 'PHONE_PICKUP'],
];

/**
 * The order matters: "Dine In" is id 1 and "Delivery" id 4. Add at the end, or existing ids will
 * point to other types.
 */
export const RESTAURANT_ORDER_TYPES: readonly DemoOrderType[] = [
  ['Dine In', 'DINE_IN'],
  ['To Go', 'TO_GO'],
  ['Phone Pickup', 'PHONE_PICKUP'],
  ['Delivery', 'DELIVERY'],
];

/**
 * Looks at the kind and not at the name shown, so renaming "Dine In" keeps the tables.
 */
export const hasTables = ({ orderTypes }: Pick<LocalDemoState, 'orderTypes'>): boolean =>
  orderTypes.some(([, kind]) => kind === 'DINE_IN');

/**
 * Hour ids are ten times the type plus the day's index: type 2 has 20 for Monday and 26 for
 * Sunday. Seven days stay below ten, so types never overlap.
 */
export function workingDays(businessType: DemoBusinessType, orderTypeId: number) {
  return WEEKDAYS_FROM_MONDAY.map((day, index) => ({
    id: index + 1,
    day,
    workingHours: [
      {
        id: orderTypeId * 10 + index,
        workingDayId: index + 1,
        openingHour: businessType === 'cannabis' ? '09:00' : '10:00',
        closingHour: '21:00',
        offHours: false,
        orderTypeStoreMappingId: orderTypeId,
        orderTypeId,
        storeId: 1,
      },
    ],
  }));
}

export function orderTypeRecords({ businessType, orderTypes }: LocalDemoState) {
  return orderTypes.map(([name, kind], index) => ({
    id: index + 1,
    orderTypeId: index + 1,
    type: name,
    orderTypeName: name,
    kind,
    active: true,
    hiddenFromPos: false,
    showHoursOnCustomerSite: true,
    storeId: 1,
    workingDayModel: workingDays(businessType, index + 1),
  }));
}

/** What an order holds of its type. The lists, the receipt and the kitchen's ticket name it by this. */
export function orderTypeModelOf({ orderTypes }: LocalDemoState, id: unknown) {
  // Id 2 or "2" reads index 1. Zero, null or an unknown id finds no pair, and the empty fallback
  // leaves type and kind undefined instead of throwing.
  const [type, kind] = orderTypes[Number(id) - 1] ?? [];
  return { id, type, kind };
}
