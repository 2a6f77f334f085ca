export { PersonalOffersPanel, type PersonalOffersPanelProps } from './offers/personal-offers-panel';
