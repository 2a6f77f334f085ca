// Live regulator inventory, connection, cutover, dispensing.
export {};
