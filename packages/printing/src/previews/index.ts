export * from './label-previews';
export * from './receipt-previews';
