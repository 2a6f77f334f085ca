// Offers and campaigns.
export {};
