export { createMarketingDomain, type MarketingDomain, type PersonalOfferSource } from './marketing';
export { synchronizeMarketingStore } from './store-selection';
