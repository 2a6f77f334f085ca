import { device } from '@brivel/device';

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

/** Dismissing the dialog is a no. It can stay open for hours: check afterwards who is at the register. */
export async function askToConfirm({ title, message, confirm, cancel, destructive }: Question): Promise<boolean> {
  const answer = await device.dialogs.show<'cancel' | 'confirm'>({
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
