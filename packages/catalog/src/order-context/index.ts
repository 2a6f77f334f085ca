export { cachedGuests, cacheGuests } from './guest-cache';
export { type GuestSearch, orderContextRepository } from './order-context-repository';
