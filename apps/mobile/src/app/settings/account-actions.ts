import { mobileBuildConfig } from '@brivel/core';
import { device } from '@brivel/device';

async function tell(title: string, message: string): Promise<void> {
  await device.dialogs.show({ title, message, buttons: [{ text: 'OK', answer: 'ok' }], dismissAnswer: 'ok' });
}

const sayWhomToAsk = () => tell('Account deletion', 'Contact Brivel support to request account deletion.');

export function openAccountDeletionInformation(): Promise<void> {
  const address = mobileBuildConfig.accountDeletionUrl;
  return address ? device.links.open(address).catch(sayWhomToAsk) : sayWhomToAsk();
}
