// A ticket as an order, checkout, fees, card readers and recovery.
export {};
