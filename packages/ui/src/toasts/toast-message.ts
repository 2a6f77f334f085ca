import { parseCheckoutError } from '../checkout-words/checkout-error';
import { hideToast, showToast, type ToastType } from './toast-store';

const BRIEF_MS = 2000;
const NORMAL_MS = 5000;
const LONG_MS = 10_000;
const LONGEST_MS = 15_000;

const fixedToast =
  (type: ToastType, visibilityTime: number) =>
  (message: string): void =>
    showToast({ type, text1: message, visibilityTime });

/** Answers "cancel" when the toast is pressed and "dismiss" when it goes in any other way. */
function toast(title: string, detail?: string): Promise<{ readonly role: 'cancel' | 'dismiss' }> {
  return new Promise((resolve) => {
    showToast({
      type: 'info',
      text1: title,
      text2: detail,
      visibilityTime: NORMAL_MS,
      onPress() {
        // First, since hiding would answer "dismiss".
        resolve({ role: 'cancel' });
        hideToast();
      },
      onHide: () => resolve({ role: 'dismiss' }),
    });
  });
}

function showCheckoutErrorToast(error: unknown, fallbackMessage?: string): void {
  const { message, kind } = parseCheckoutError(error, fallbackMessage);
  fixedToast('error', kind === 'long15' ? LONGEST_MS : NORMAL_MS)(message);
}

/** The one way in which screens show short notices, so that none chooses its own look or duration. */
export const toastMessage = {
  errorToastWithClose: fixedToast('error', NORMAL_MS),
  errorToastWith10Seconds: fixedToast('error', LONG_MS),
  errorToastWith15Seconds: fixedToast('error', LONGEST_MS),
  warningToastWithClose: fixedToast('brivelWarning', BRIEF_MS),
  warningToastWith10Seconds: fixedToast('brivelWarning', LONG_MS),
  warningToastWith15Seconds: fixedToast('brivelWarning', LONGEST_MS),
  successToast: fixedToast('success', BRIEF_MS),
  successToastWithClose: fixedToast('success', BRIEF_MS),
  successToastWith10Seconds: fixedToast('success', LONG_MS),
  successToastWith15Seconds: fixedToast('success', LONGEST_MS),
  toast,
  showCheckoutErrorToast,
  closeToaster: hideToast,
};
