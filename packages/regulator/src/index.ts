// Live regulator inventory, connection, cutover, dispensing.
export * from './sale-reporting';
