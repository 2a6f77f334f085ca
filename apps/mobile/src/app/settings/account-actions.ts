import { mobileBuildConfig } from '@brivel/core';
import { device } from '@brivel/device';
import { tell } from '../common';

const sayWhomToAsk = () => tell('Account deletion', 'Contact Brivel support to request account deletion.');

export function openAccountDeletionInformation(): Promise<void> {
  const address = mobileBuildConfig.accountDeletionUrl;
  return address ? device.links.open(address).catch(sayWhomToAsk) : sayWhomToAsk();
}
