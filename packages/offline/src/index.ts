// Device database, outbox, cash and card ledgers, synchronisation.
export * from './checkpoints';
export * from './device-database';
export * from './ledgers';
export * from './operator';
export * from './outbox';
export * from './preparation';
export * from './sales';
export * from './sync';
