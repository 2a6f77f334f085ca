export { createMarketingDomain, type PersonalOfferSource } from './marketing';
export { synchronizeMarketingStore } from './store-selection';
