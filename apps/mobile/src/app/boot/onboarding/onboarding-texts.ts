/** A restaurant is called one; every other business shares its words. */
export const onboardingTexts = {
  restaurant: {
    typeStep: 'Business Type',
    typeTitle: 'What kind of restaurant?',
    detailsTitle: 'Restaurant details',
    name: 'Restaurant name',
    addressTitle: 'Restaurant address',
    savedTitle: 'Restaurant profile saved',
  },
  business: {
    typeStep: 'Business Profile',
    typeTitle: 'What type of business?',
    detailsTitle: 'Business details',
    name: 'Business name',
    addressTitle: 'Business address',
    savedTitle: 'Business profile saved',
  },
};
