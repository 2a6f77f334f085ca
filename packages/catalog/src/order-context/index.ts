export { cachedGuests, cacheGuests, forgetGuest } from './guest-cache';
export { type GuestSearch, orderContextRepository } from './order-context-repository';
