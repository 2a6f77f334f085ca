// Device database, outbox, cash and card ledgers, synchronisation.
export {};
