export { createGuestsDomain, type GuestPageQuery, type GuestsDomain } from './guests';
export { formatPersonName, normalizePersonNameFields } from './person-name';
export { type GuestOrderSummary, readGuestOrders } from './guest-orders';
