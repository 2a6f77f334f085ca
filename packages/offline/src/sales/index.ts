export { type PreparedOfflineCard, prepareNativeOfflineCard } from './card-sale';
export type { OfflineCashRequest } from './cash-intent';
export { acceptOfflineCash, reviewCashIntent } from './cash-sale';
export { ensureOfflineEpisode } from './episode';
export { acknowledgeFreshMedicalBalance } from './medical-balance';
export type { OfflineSaleTicket } from './sale-ticket';
export { cashSaleIdOf, offlinePaymentOf, type OfflineTicketPayment } from './ticket-payment';
