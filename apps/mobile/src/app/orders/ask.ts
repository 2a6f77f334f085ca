import { device } from '@brivel/device';

export interface Question {
  readonly title: string;
  readonly message: string;
  /** The words of the button that goes ahead. */
  readonly action: string;
  readonly destructive?: boolean;
}

export const CANCEL = { text: 'Cancel', answer: 'cancel', style: 'cancel' } as const;

export async function confirmed({ title, message, action, destructive }: Question): Promise<boolean> {
  const answer = await device.dialogs.show<'cancel' | 'go'>({
    title,
    message,
    buttons: [CANCEL, { text: action, answer: 'go', style: destructive ? 'destructive' : 'default' }],
    dismissAnswer: 'cancel',
  });
  return answer === 'go';
}

/** An alert of one sentence. */
export async function announce(title: string): Promise<void> {
  await device.dialogs.show({ title, buttons: [{ text: 'OK', answer: 'ok' }], dismissAnswer: 'ok' });
}
