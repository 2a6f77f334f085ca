// The open ticket, the store's load, authorisation, and every handler from the first tap to the payment.
export {};
