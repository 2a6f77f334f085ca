export { createGuestsDomain, type GuestPageQuery } from './guests';
export { formatPersonName, normalizePersonNameFields } from './person-name';
export { type GuestOrderSummary, readGuestOrders } from './guest-orders';
