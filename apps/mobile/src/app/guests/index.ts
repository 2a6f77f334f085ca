export { GuestNavigator } from './guest-navigator';
export { PersonalOffersPanel, type PersonalOffersPanelProps } from './offers/personal-offers-panel';
