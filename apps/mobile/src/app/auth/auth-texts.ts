/** What several public screens say alike. */
export const authTexts = {
  invalidMobile: 'Enter a valid 10-digit US mobile number.',
  invalidEmail: 'Enter a valid email address.',
  noToken: 'Login succeeded but no token was returned.',
  signInFailed: 'Sign in failed. Please try again.',
};
