import { device } from '@brivel/device';

/** Dismissing the dialog is a no. It can stay open for hours: check the owner afterwards. */
export async function askCashier(title: string, message: string, confirmText: string): Promise<boolean> {
  const answer = await device.dialogs.show<'yes' | 'no'>({
    title,
    message,
    buttons: [
      { text: 'Cancel', answer: 'no', style: 'cancel' },
      { text: confirmText, answer: 'yes' },
    ],
    dismissAnswer: 'no',
  });
  return answer === 'yes';
}
