import { scriptAppService, settle, type Script } from '@brivel/api/testing';
import { unlockNativeRegister } from '@brivel/core';
import { signInForTest } from '@brivel/core/testing';
import { testDevice } from '@brivel/device/testing';
import type { RestaurantPosViewModel } from '@brivel/register';
import { onTestFinished, vi } from 'vitest';
import { createSaleScreenFlow } from '../sale-screen/sale-screen-flow';
import { stagedRegister } from './staged-register';

/** The sale screen's flows without their views, over a staged and unlocked register. */
export async function openSale(fields: Partial<RestaurantPosViewModel> = {}, script: Script = {}) {
  await signInForTest();
  unlockNativeRegister('test', null);
  const service = scriptAppService(script);
  const register = stagedRegister(fields);
  const parts = {
    editProduct: vi.fn(),
    openOrder: vi.fn(),
    openDeclinedOrder: vi.fn(),
    bundleProductNeedsSetup: () => false,
  };
  const sale = createSaleScreenFlow(register, {}, parts);
  onTestFinished(sale.start());
  await settle();
  async function change(next: Partial<RestaurantPosViewModel>): Promise<void> {
    register.setState(next);
    await settle();
  }
  return { sale, service, parts, change, actions: register.actions };
}

export const alerts = () => testDevice.dialogs.map(({ title, message }) => `${title}: ${message}`);

export async function answer(button: string): Promise<void> {
  const [dialog] = testDevice.dialogs;
  if (!dialog) throw new Error('No dialog is open.');
  dialog.press(button);
  await settle();
}
