import { scriptAppService } from '@brivel/api/testing';
import { signInForTest } from '@brivel/core/testing';
import { normalizeMobileSavedOrder } from '@brivel/sale-rules';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { DeviceEventEmitter } from 'react-native';
import { expect, onTestFinished, test, vi } from 'vitest';
import { orderManagementRepository } from '../load-and-save';
import { AddProductToOrderModal } from './add-product-to-order-modal';

test('above a phone’s keyboard the buttons make room for the products, but a failed search is seen', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  vi.spyOn(document.documentElement, 'clientWidth', 'get').mockReturnValue(390);
  await signInForTest();
  scriptAppService();
  const search = vi.spyOn(orderManagementRepository, 'fetchProducts').mockResolvedValue([]);
  const order = normalizeMobileSavedOrder({ id: 9, storeId: 3 });
  const handlers = { onClose: vi.fn(), setMessage: vi.fn(), onConfigured: vi.fn() };
  render(<AddProductToOrderModal visible menuId={1} busy={false} order={order} {...handlers} />);
  await act(() => vi.advanceTimersByTimeAsync(1000));
  act(() => void window.dispatchEvent(new Event('resize')));
  screen.getByRole('button', { name: 'Done' });
  act(() => DeviceEventEmitter.emit('keyboardDidShow', { endCoordinates: { height: 300 } }));
  expect(screen.queryByRole('button', { name: 'Done' })).toBeNull();

  search.mockRejectedValue(new Error('No answer.'));
  fireEvent.change(screen.getByRole('searchbox'), { target: { value: 'taco' } });
  await act(() => vi.advanceTimersByTimeAsync(1000));
  expect(screen.getByRole('alert').textContent).toBe('No answer.');
});
