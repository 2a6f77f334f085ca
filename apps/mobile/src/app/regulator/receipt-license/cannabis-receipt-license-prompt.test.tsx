import { failure, heldReply, inTurn, scriptAppService, settle, type Script } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import {
  cacheCannabisReceiptLicense,
  getCachedCannabisReceiptLicense,
  requestCannabisReceiptLicense,
} from '@brivel/regulator';
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, expect, test } from 'vitest';
import { CannabisReceiptLicensePrompt } from './cannabis-receipt-license-prompt';

const SETTINGS = 'GET cannabis-settings/getAll/3';
const SAVE = 'PUT cannabis-settings';
const stored = (value: string) => [{ name: 'cannabisRetailLicenseNumber', value }];
const LABEL = 'Wall certificate license number';
const field = () => screen.getByLabelText<HTMLInputElement>(LABEL);
const isShown = () => screen.queryByLabelText(LABEL) !== null;
const refusePrint = (storeId: number | null) => act(() => requestCannabisReceiptLicense(storeId));

/** The typing helper must see the field take the focus, which an opening sheet keeps from it. */
async function type(keys: string) {
  act(() => field().blur());
  await userEvent.type(field(), keys);
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest({ businessType: 'cannabis' });
  for (const storeId of [3, 4]) cacheCannabisReceiptLicense(storeId, null);
});

async function showPrompt(script: Script, businessType = 'cannabis') {
  const service = scriptAppService({ [SETTINGS]: [], 'GET cannabis-settings/getAll/4': [], ...script });
  const { rerender } = render(<CannabisReceiptLicensePrompt businessType={businessType} storeId={3} />);
  await act(settle);
  async function changeStore() {
    rerender(<CannabisReceiptLicensePrompt businessType={businessType} storeId={4} />);
    await act(settle);
  }
  return { ...service, changeStore };
}

test('a store without a number is reminded, may put it off, and is asked again by a refused print', async () => {
  const { requests } = await showPrompt({ [SETTINGS]: stored('  '), [SAVE]: inTurn(failure(422, 'Not now'), {}) });
  expect(screen.getByText(/before your first receipt/)).toBeTruthy();
  await userEvent.click(screen.getByRole('button', { name: 'Do this later' }));
  refusePrint(4);
  expect(isShown()).toBe(false);

  refusePrint(null);
  expect(screen.getByText(/this receipt cannot print/)).toBeTruthy();
  await type(' VIC-1 {Enter}');
  await screen.findByText('Not now');
  expect(getCachedCannabisReceiptLicense(3)).toBeUndefined();

  await userEvent.click(screen.getByRole('button', { name: 'Save license' }));
  await act(settle);
  expect(requests.at(-1)?.body).toEqual({ name: 'cannabisRetailLicenseNumber', value: 'VIC-1', storeId: 3 });
  expect([isShown(), getCachedCannabisReceiptLicense(3)]).toEqual([false, 'VIC-1']);
});

test('a restaurant is never asked', async () => {
  const { requests } = await showPrompt({}, 'restaurant');
  refusePrint(3);
  expect([isShown(), requests]).toEqual([false, []]);
});

test('one store’s number isn’t offered for the next, whose settings can’t be read', async () => {
  const { changeStore } = await showPrompt({
    [SETTINGS]: stored('VIC-3'),
    'GET cannabis-settings/getAll/4': failure(403),
  });
  expect([isShown(), getCachedCannabisReceiptLicense(3)]).toEqual([false, 'VIC-3']);
  await changeStore();
  expect(isShown()).toBe(false);
  refusePrint(4);
  expect(field().value).toBe('');
});

test('a save that ends after a change of store feeds its own store and leaves the other’s sheet open', async () => {
  const held = heldReply();
  const { changeStore } = await showPrompt({ [SAVE]: held.reply });
  await type('VIC-3{Enter}');
  await changeStore();
  await act(() => held.release({}));
  expect([field().value, ...[3, 4].map(getCachedCannabisReceiptLicense)]).toEqual(['', 'VIC-3', undefined]);
});

test('an empty answer neither forgets the number nor asks for it', async () => {
  cacheCannabisReceiptLicense(3, 'VIC-3');
  await showPrompt({ [SETTINGS]: null });
  expect([isShown(), getCachedCannabisReceiptLicense(3)]).toEqual([false, 'VIC-3']);
});

test('late settings keep what was typed and the print’s wording', async () => {
  const held = heldReply();
  await showPrompt({ [SETTINGS]: held.reply });
  refusePrint(3);
  await type('VIC-');
  await act(() => held.release(stored('OLD')));
  expect(field().value).toBe('VIC-');
  expect(screen.getByText(/this receipt cannot print/)).toBeTruthy();
});

test('settings from before a save don’t undo it', async () => {
  const held = heldReply();
  await showPrompt({ [SETTINGS]: held.reply });
  refusePrint(3);
  await type('VIC-3{Enter}');
  await act(settle);
  await act(() => held.release([]));
  expect([isShown(), getCachedCannabisReceiptLicense(3)]).toEqual([false, 'VIC-3']);
});
