// A ticket as an order, checkout, fees, card readers and recovery.
export * from './balance';
export * from './checkout';
export * from './delivery';
export * from './fees';
export * from './issues';
export { centsText, dollarText } from './money-text';
export * from './orders';
export * from './readers';
export * from './reconcile';
export * from './split';
export * from './taking-cards';
export * from './tender';
export * from './terminal';
export * from './ticket';
