import { device } from '@brivel/device';

export function newMobilePosDraftId(): string {
  return device.randomUUID();
}

export function mobilePosClientOrderKey(id: string): string {
  return `pos:${id}`;
}

/** The name of one sale towards the service, by which a repeated request finds the order that it made before. */
export function newClientOrderKey(): string {
  return mobilePosClientOrderKey(newMobilePosDraftId());
}
