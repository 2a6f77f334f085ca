import { authStore, workspaceStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { StoreSelectionScreen } from './store-selection-screen';

test("another store never opens with the old store's drawer", async () => {
  resetCoreState();
  await signInForTest();
  await workspaceStore.selectDrawer(7);
  const onSelected = vi.fn();
  render(
    <StoreSelectionScreen stores={[{ id: 3, storeName: 'Plaza' }, { id: null }, { id: 4 }]} onSelected={onSelected} />,
  );
  expect(screen.getAllByRole('radio').map((card) => card.textContent)).toEqual([
    'PlazaNo address',
    'Store 4No address',
  ]);

  vi.spyOn(device.storage, 'removeItem').mockRejectedValueOnce(new Error('The disk is full.'));
  await userEvent.click(screen.getByText('Store 4'));
  expect(screen.getByRole('alert').textContent).toBe('The disk is full.');
  expect(authStore.getState().storeId).toBe(3);
  expect(onSelected).not.toHaveBeenCalled();

  await userEvent.click(screen.getByText('Store 4'));
  expect(authStore.getState().storeId).toBe(4);
  expect(workspaceStore.getState().selectedDrawerId).toBeNull();
  expect(onSelected).toHaveBeenCalledOnce();
});
