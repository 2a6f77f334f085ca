import { type DemoBusinessType, WEEKDAYS_FROM_MONDAY } from '@brivel/core';

const ORDER_TYPES = {
  cannabis: [
    ['Retail', 'RETAIL'],
    ['Phone Pickup', 'PHONE_PICKUP'],
  ],
  restaurant: [
    ['Dine In', 'DINE_IN'],
    ['To Go', 'TO_GO'],
    ['Phone Pickup', 'PHONE_PICKUP'],
    ['Delivery', 'DELIVERY'],
  ],
} as const;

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

export function orderTypes(businessType: DemoBusinessType) {
  return ORDER_TYPES[businessType].map(([name, kind], index) => ({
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
export function orderTypeModelOf(businessType: DemoBusinessType, id: unknown) {
  const [type, kind] = ORDER_TYPES[businessType][Number(id) - 1] ?? [];
  return { id, type, kind };
}
