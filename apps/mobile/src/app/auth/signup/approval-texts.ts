export const approvalTexts = {
  ready: {
    title: 'Your workspace is ready',
    nextStep: 'Next step: sign in',
    explanation: 'Sign in to finish setting up your business.',
  },
  declined: {
    title: 'Workspace request declined',
    nextStep: 'Next step: review your email',
    explanation: 'Check your rejection email for details. Contact Brivel support if you need help.',
  },
  stuck: {
    title: 'Workspace request approved',
    nextStep: 'Next step: contact Brivel support',
    explanation: 'Your request is approved, but workspace setup needs attention from Brivel. Contact support for help.',
  },
  preparing: {
    title: 'Workspace request approved',
    nextStep: 'Next step: wait for workspace setup',
    explanation:
      'Your request is approved. Brivel is preparing your workspace. This screen updates automatically; once it is ready, sign in to finish onboarding.',
  },
  waiting: {
    title: 'Waiting for workspace approval',
    nextStep: 'Next step: wait for an email',
    explanation:
      'Brivel will review your workspace request and email you when it is approved or rejected. You can close this screen while you wait.',
  },
};
