import { device, type Dialog } from '@brivel/device';
import { getNativeRegisterAccess } from './register/access-lock';

export interface Question {
  readonly title: string;
  readonly message: string;
  /** The words of the button that goes ahead. */
  readonly confirm: string;
  /** "Cancel" unless given. */
  readonly cancel?: string;
  readonly destructive?: boolean;
}

/** For a dialog with more than one way on. */
export const CANCEL_BUTTON = { text: 'Cancel', answer: 'cancel', style: 'cancel' } as const;

/**
 * Asks for one of several ways on. A system dialog stays above the PIN card of a register that locks meanwhile, where
 * anyone could press it: what is chosen there counts as dismissed.
 */
export async function choose<Answer extends string>(
  dialog: Dialog<Answer> & { readonly dismissAnswer: Answer },
): Promise<Answer> {
  const { locked: wasLocked, revision } = getNativeRegisterAccess();
  const answer = await device.dialogs.show(dialog);
  const hasLocked = !wasLocked && getNativeRegisterAccess().revision !== revision;
  if (!hasLocked || answer === dialog.dismissAnswer) return answer;
  void tell('Register locked', 'Nothing was done. Enter your PIN, and choose again.');
  return dialog.dismissAnswer;
}

/** Dismissing the dialog is a no. It can stay open for hours: check afterwards what has changed. */
export async function askToConfirm({ title, message, confirm, cancel, destructive }: Question): Promise<boolean> {
  const answer = await choose<'cancel' | 'confirm'>({
    title,
    message,
    buttons: [
      { ...CANCEL_BUTTON, text: cancel ?? CANCEL_BUTTON.text },
      { text: confirm, answer: 'confirm', style: destructive ? 'destructive' : 'default' },
    ],
    dismissAnswer: 'cancel',
  });
  return answer === 'confirm';
}

/** A system alert with nothing to choose. */
export async function tell(title: string, message?: string): Promise<void> {
  await device.dialogs.show({ title, message, buttons: [{ text: 'OK', answer: 'ok' }], dismissAnswer: 'ok' });
}
