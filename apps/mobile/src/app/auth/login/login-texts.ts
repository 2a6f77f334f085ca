import { SERVICE_UNREACHABLE } from '@brivel/core/values';

export const loginTexts = {
  glyph: { mobile: 'Phone', email: 'Email', empty: 'Acct' },
  sample: { restaurant: 'Restaurant demo', cannabis: 'Dispensary demo' },
  title: { password: 'Enter Password', otp: 'OTP Login', pin: 'Cashier PIN' },
  demoKind: { cannabis: 'Cannabis', restaurant: 'Restaurant' },
  codeFailed: 'Unable to send OTP. Try again later or use password login.',
  missingSecret: {
    password: 'Password is required.',
    pin: 'Enter your 6-digit cashier PIN.',
    otp: 'Enter the OTP code.',
  },
  notChecked: {
    unreachable: SERVICE_UNREACHABLE,
    tooManyAttempts: 'Too many attempts. Please wait and try again.',
    serviceTrouble: 'Brivel could not check your sign-in just now. Please try again shortly.',
  },
};
