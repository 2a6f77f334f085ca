import { device } from '@brivel/device';

/** A system alert with nothing to choose. */
export async function tell(title: string, message: string): Promise<void> {
  await device.dialogs.show({ title, message, buttons: [{ text: 'OK', answer: 'ok' }], dismissAnswer: 'ok' });
}
