import { device } from '@brivel/device';

/** A system question beside "Cancel". Dismissing it is a no. */
export async function confirm(title: string, message: string, yes: string): Promise<boolean> {
  const buttons = [
    { text: 'Cancel', answer: 'no', style: 'cancel' },
    { text: yes, answer: 'yes' },
  ] as const;
  return (await device.dialogs.show({ title, message, buttons, dismissAnswer: 'no' })) === 'yes';
}
