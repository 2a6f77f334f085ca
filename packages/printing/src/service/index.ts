export { drawerNotConfiguredMessage, resolveDrawerTransports, type DrawerTransport } from './cash-drawer';
export { formatReceiptText } from './fallback-receipt';
export { printService, type PrintService } from './print-service';
export type * from './service.types';
export { mobilePrinterId } from './single-printer-id';
