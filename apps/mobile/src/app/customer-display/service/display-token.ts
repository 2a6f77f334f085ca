import { device } from '@brivel/device';

const KEY = 'brivel_customer_display_token';

/**
 * The token of a device that acts as a paired display. Without a secure store it is not kept at all.
 * Not used in the app.
 */
export const customerDisplayTokenRepository = {
  readToken: async (): Promise<string> => (await device.secrets?.getItem(KEY))?.trim() ?? '',
  saveToken: async (token: string): Promise<void> => device.secrets?.setItem(KEY, token.trim()),
  clearToken: async (): Promise<void> => device.secrets?.removeItem(KEY),
};
