import { CANNABIS_STATE_CODE, type OnboardingProfileInput, type RestaurantType } from '@brivel/api';
import { resolveMobileOnboardingBusinessType, type BusinessType, type OnboardingForm } from '@brivel/core';

export interface OnboardingWizardForm extends OnboardingForm {
  readonly businessType: BusinessType | '';
  readonly restaurantType: RestaurantType | '';
}

export const EMPTY_ONBOARDING_FORM: OnboardingWizardForm = {
  businessType: '',
  restaurantType: '',
  restaurantTypeOther: '',
  businessName: '',
  contactEmail: '',
  contactPhone: '',
  adminFirstName: '',
  adminLastName: '',
  adminPin: '',
  adminPinConfirm: '',
  address: '',
  city: '',
  state: '',
  zip: '',
};

/** The type that an account already has wins over the choice. */
export function withEffectiveType(form: OnboardingWizardForm, accountType: string | null): OnboardingWizardForm {
  return { ...form, businessType: resolveMobileOnboardingBusinessType(accountType, form.businessType) };
}

export function businessProfileOf(form: OnboardingWizardForm): OnboardingProfileInput {
  const { businessType, businessName, contactEmail, contactPhone, address, city, zip } = form;
  const isRestaurant = businessType === 'restaurant';
  return {
    businessType,
    restaurantType: (isRestaurant && form.restaurantType) || null,
    restaurantTypeOther: (isRestaurant && form.restaurantTypeOther) || null,
    businessName,
    contactEmail,
    contactPhone,
    address,
    city,
    state: businessType === 'cannabis' ? CANNABIS_STATE_CODE : form.state,
    zip,
  };
}
