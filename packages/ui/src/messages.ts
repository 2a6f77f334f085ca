// What rooms without a view may tell the person at the register. Nothing here loads a view.
export { toastMessage } from './toasts/toast-message';
export { showToast, type ToastRequest, type ToastType } from './toasts/toast-store';
