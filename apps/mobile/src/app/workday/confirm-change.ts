import { device } from '@brivel/device';

export interface Question {
  readonly title: string;
  readonly message: string;
  readonly confirm: string;
  readonly cancel: string;
  readonly destructive?: boolean;
}

/** Dismissing the dialog is a no. It can stay open for hours: check afterwards who is at the register. */
export async function confirmChange({ title, message, confirm, cancel, destructive }: Question): Promise<boolean> {
  const answer = await device.dialogs.show<'yes' | 'no'>({
    title,
    message,
    buttons: [
      { text: cancel, answer: 'no', style: 'cancel' },
      { text: confirm, answer: 'yes', style: destructive ? 'destructive' : 'default' },
    ],
    dismissAnswer: 'no',
  });
  return answer === 'yes';
}
