import { isCannabisBusinessType } from '../business-type';

export interface OnboardingForm {
  readonly businessType: string;
  readonly restaurantType: string;
  readonly restaurantTypeOther: string;
  readonly adminFirstName: string;
  readonly adminLastName: string;
  readonly adminPin: string;
  readonly adminPinConfirm: string;
  readonly businessName: string;
  readonly contactEmail: string;
  readonly contactPhone: string;
  readonly address: string;
  readonly city: string;
  readonly state: string;
  readonly zip: string;
}

export const ONBOARDING_ADMIN_PIN_LENGTH = 6;

export function isValidOnboardingAdminPin(pin: string): boolean {
  const digits = pin.trim();
  return digits.length === ONBOARDING_ADMIN_PIN_LENGTH && /^\d+$/.test(digits);
}

/** The screens' rule. The service client has a wider one (4 to 8 digits) under the same name. */
export const isValidAdminPin = isValidOnboardingAdminPin;

export function isValidEmail(email: string): boolean {
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email.trim());
}

const hasAtLeast = (length: number, text: string): boolean => text.trim().length >= length;

function hasBusinessType(form: OnboardingForm): boolean {
  if (form.businessType !== 'restaurant') return form.businessType !== '';
  return form.restaurantType === 'OTHER' ? hasAtLeast(2, form.restaurantTypeOther) : form.restaurantType !== '';
}

function hasAdmin(form: OnboardingForm): boolean {
  const named = hasAtLeast(2, form.adminFirstName) && hasAtLeast(1, form.adminLastName);
  return named && isValidOnboardingAdminPin(form.adminPin) && form.adminPin === form.adminPinConfirm;
}

function hasContact(form: OnboardingForm): boolean {
  return hasAtLeast(2, form.businessName) && isValidEmail(form.contactEmail);
}

function hasAddress(form: OnboardingForm): boolean {
  const hasState = isCannabisBusinessType(form.businessType) || hasAtLeast(2, form.state);
  return hasAtLeast(3, form.address) && hasAtLeast(2, form.city) && hasState;
}

const ONBOARDING_STEP_RULES = [hasBusinessType, hasAdmin, hasContact, hasAddress];

export function canAdvanceOnboardingStep(step: number, form: OnboardingForm): boolean {
  return ONBOARDING_STEP_RULES[step]?.(form) ?? true;
}

const TERMS_STEP = 1;
const REGULATOR_STEP = 4;

export function canAdvanceSetupStep(
  step: number,
  form: { readonly termsAccepted: boolean },
  { cannabis = false, rldConnected = false }: { readonly cannabis?: boolean; readonly rldConnected?: boolean } = {},
): boolean {
  if (step === TERMS_STEP) return form.termsAccepted;
  if (step === REGULATOR_STEP && cannabis) return rldConnected;
  return true;
}
