import { recordsIn, trimmedText } from '@brivel/core/values';

/** `settings` are the store's cannabis settings, as the service lists them. */
export function cannabisAnonymousGuestEnabled(settings: unknown): boolean {
  const setting = recordsIn(settings).find(({ name }) => trimmedText(name).toLowerCase() === 'anonymousguestenabled');
  return ['true', '1'].includes(trimmedText(setting?.value).toLowerCase());
}
