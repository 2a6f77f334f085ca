import { settle } from '@brivel/api/testing';
import { BrivelI18nProvider, ensureMobileI18n } from '@brivel/core';
import type { RestaurantPosViewModel } from '@brivel/register';
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { StrictMode } from 'react';
import { Text } from 'react-native';
import { vi } from 'vitest';
import { RestaurantPosScreen } from '../sale-screen/restaurant-pos-screen';
import { stagedRegister } from './staged-register';

export const TABLET = 768;
export const PHONE = 767;

export function setWindowSize(width: number, height = 1024): void {
  vi.spyOn(document.documentElement, 'clientWidth', 'get').mockReturnValue(width);
  vi.spyOn(document.documentElement, 'clientHeight', 'get').mockReturnValue(height);
  act(() => void window.dispatchEvent(new Event('resize')));
}

export const button = (name: string | RegExp) => screen.getByRole('button', { name });
export const isDisabled = (control: HTMLElement) => control.getAttribute('aria-disabled') === 'true';
export const shows = (text: string | RegExp) => screen.queryAllByText(text).length > 0;

export async function press(control: HTMLElement): Promise<void> {
  fireEvent.click(control);
  await act(settle);
}

/** The whole sale screen over a staged register. */
export async function showSale(fields: Partial<RestaurantPosViewModel> = {}, width = TABLET) {
  const register = stagedRegister(fields);
  const parts = {
    editProduct: vi.fn(),
    openOrder: vi.fn(),
    openDeclinedOrder: vi.fn(),
    bundleProductNeedsSetup: () => false,
    deviceStatus: () => <Text>Device work needs review</Text>,
  };
  const i18n = await ensureMobileI18n();
  render(
    <StrictMode>
      <BrivelI18nProvider i18n={i18n}>
        <QueryClientProvider client={new QueryClient({ defaultOptions: { queries: { enabled: false } } })}>
          <RestaurantPosScreen register={register} parts={parts} />
        </QueryClientProvider>
      </BrivelI18nProvider>
    </StrictMode>,
  );
  setWindowSize(width);
  await act(settle);
  return {
    register,
    actions: register.actions,
    parts,
    async change(next: Partial<RestaurantPosViewModel>): Promise<void> {
      act(() => register.setState(next));
      await act(settle);
    },
  };
}
