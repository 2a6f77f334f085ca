export { checkoutFormFor } from './checkout-form';
export {
  createEmptyTicket,
  createPostCheckoutTicket,
  createPostClearCartTicket,
  createPostSaveTicket,
  createTicketFromSnapshot,
  DEFAULT_PAGE_SIZE,
  DEFAULT_TIP_PERCENT,
} from './fresh-tickets';
export { applyGuestProfileUpdateToTicket, lostRewardNote, patchForGuest } from './guest-refresh';
export { buildCartKitchenSignature } from './kitchen-signature';
export { ticketLabelLines } from './label-lines';
export { formatModifierSummary } from './modifier-summary';
export { createNextTicket, isHeldByRegulator, leftOrderIdOf, savedOrderIdOf, type TicketPatch } from './next-ticket';
export { mobilePosClientOrderKey, newClientOrderKey, newMobilePosDraftId } from './order-key';
export { resolveOrderIdForClearCart } from './order-to-clear';
export {
  matchesServiceMode,
  resolveDefaultPaymentCapabilityId,
  resolveOrderTypeId,
  resolveSelectedTableLabel,
} from './store-defaults';
