/*
 * Checks that fingerprint enrolment goes by the active cashier session, not by the cashier
 * selected on screen.
 */
import { enrollMobileBiometric, sessionRepository } from '@brivel/api';
import { settle } from '@brivel/api/testing';
import { expect, test, vi } from 'vitest';
import { openRegister } from '../testing';

// Both checks answer true because enrolment is refused before the call unless a fingerprint is
// available; the rest of the API module stays real.
vi.mock('@brivel/api', async (original) => ({
  ...(await original<object>()),
  enrollMobileBiometric: vi.fn(),
  isMobileBiometricAvailable: async () => true,
  isMobileBiometricEnabledForTenant: async () => true,
}));

test("a cashier whom the store's list lacks enrols her own finger, not one for the owner", async () => {
  const { actions } = await openRegister();
  await sessionRepository.setActingCashier({ id: 99 });
  await settle();
  await actions.onEnableBiometricSignIn();
  expect(enrollMobileBiometric).toHaveBeenCalledWith({ userId: 99, storeId: 3 });
});
