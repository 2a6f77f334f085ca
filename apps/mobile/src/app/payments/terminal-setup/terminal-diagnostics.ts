/*
 * Gathers what a terminal needs to work for one store into a list of plain text lines. Three
 * lookups run one after the other, each reduced to a word, an id or an error text, and their
 * results join the hardware flags and the Square pairing.
 */
import { paymentRepository } from '@brivel/api';
import { errorMessage } from '@brivel/core/values';
import type { SquarePairingCheckpoint } from './pairing-checkpoint';
import type { HardwareCapabilities } from './platform-capabilities';

/**
 * Turns a rejected lookup into text, so it fills its own line of the report and the lookups after
 * it still run.
 */
const orFailure = (check: Promise<string>, fallback: string) => check.catch((error) => errorMessage(error, fallback));

/** Never fails, and tells of a key or a token only that it is there. */
export async function diagnoseTerminal(
  storeId: number,
  hardware: HardwareCapabilities,
  pairing: SquarePairingCheckpoint | null,
): Promise<string[]> {
  const key = await orFailure(
    paymentRepository.getPublishableKey(storeId).then(() => 'configured'),
    'missing',
  );
  // An empty secret arrives as a success, so it gets words of its own: “empty response” means the
  // call went through, while a rejected call gives its error text.
  const token = await orFailure(
    paymentRepository.getConnectionToken(storeId).then((secret) => (secret ? 'received' : 'empty response')),
    'failed',
  );
  // Here the id itself goes into the report, unlike the key and the token above.
  const location = await orFailure(paymentRepository.getDefaultStripeLocationId(storeId), 'missing');
  const pairedId = pairing?.pairedDeviceId;
  return [
    `Store: ${storeId}`,
    `Native Stripe Terminal SDK: ${hardware.supportsStripeTerminalNativeSdk ? 'available' : 'not available'}`,
    `Stripe Terminal browser SDK: ${hardware.supportsStripeTerminalWebSdk ? 'available' : 'not used on mobile'}`,
    `Publishable key: ${key}`,
    `Connection token: ${token}`,
    `Stripe location: ${location}`,
    `Square device code: ${pairing ? 'generated' : 'not generated'}`,
    `Square pairing state: ${pairing?.pairingStatus ?? 'IDLE'}`,
    `Square pair status: ${pairedId ? `paired (${pairedId})` : 'not synced as paired'}`,
  ];
}
