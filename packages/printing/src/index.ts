// Printer settings, transports, queue, print flows, labels, print templates. Each folder lists what it offers.

export * from './customer-receipt';
export * from './discovery';
export * from './hosted-receipts';
export * from './kitchen';
export * from './label-pictures';
export * from './label-printing';
export * from './label-settings';
export * from './labels';
export * from './previews';
export * from './printer-checks';
export * from './queue';
export * from './receipt-help';
export * from './receipt-run';
export * from './render-trace';
export * from './server-config';
export * from './service';
export * from './settings';
export * from './star';
export * from './station-templates';
export * from './templates';
export * from './transports';
