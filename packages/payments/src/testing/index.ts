export { adultGuest, cartLine, paymentCapability, storeSnapshot, ticketWith } from './sales';
