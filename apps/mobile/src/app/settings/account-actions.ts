import { mobileBuildConfig, tell } from '@brivel/core';
import { device } from '@brivel/device';

const sayWhomToAsk = () => tell('Account deletion', 'Contact Brivel support to request account deletion.');

export function openAccountDeletionInformation(): Promise<void> {
  const address = mobileBuildConfig.accountDeletionUrl;
  return address ? device.links.open(address).catch(sayWhomToAsk) : sayWhomToAsk();
}
