export const signupTexts = {
  codeLead: (email: string) => `We sent a code to ${email}`,
  codeSent: 'Check your email for a verification code.',
  sendFailed: 'Could not send verification code.',
  shortCode: 'Enter the code from your email.',
  shortPassword: 'Password must be at least 8 characters.',
  signupFailed: 'Signup failed. Try again or contact support.',
  pollFailed: 'Could not refresh approval status.',
  checkFailed: 'Could not refresh approval status. Try again.',
};
