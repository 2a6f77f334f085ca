/*
 * Gives access to the device's secret storage, or throws where it has none.
 */
import { device, type Secrets } from '@brivel/device';

export function requireSecureStore(): Secrets {
  if (device.secrets) return device.secrets;
  throw new Error('This app build does not include secure offline access. Install the current native build.');
}
