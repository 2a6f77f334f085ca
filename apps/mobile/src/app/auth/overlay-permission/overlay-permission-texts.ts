export const overlayPermissionTexts = {
  question: {
    title: 'Keep POS alerts visible',
    text: 'Optional: show payment and order alerts while another app is open. You can enable this later in Android settings.',
  },
  granted: {
    title: 'POS prompts are enabled',
    text: 'Brivel can now keep register-critical prompts visible during service.',
  },
  denied: {
    title: 'You can enable this later',
    text: 'No problem. Brivel will keep working, and you can turn this on later from Android settings.',
  },
};
