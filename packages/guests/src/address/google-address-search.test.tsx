import { act, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { GoogleAddressSearch, type GoogleAddressSearchProps } from './google-address-search';
import { nativeAddressFromPlace } from './place-address';
import type { PlacesClient } from './places-client';

const MAIN_STREET = nativeAddressFromPlace({ formattedAddress: '100 Main St, Taos' });
const REPLY_MS = 1000;

const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const late = <Reply,>(reply: Reply) => new Promise<Reply>((resolve) => setTimeout(() => resolve(reply), REPLY_MS));
const type = (value: string) =>
  fireEvent.change(screen.getByLabelText('Search address with Google'), { target: { value } });

function showSearch() {
  const client = {
    suggest: vi.fn<PlacesClient['suggest']>((text) => late([{ id: 'p', label: `${text} St` }])),
    resolve: vi.fn<PlacesClient['resolve']>(() => late(MAIN_STREET)),
  };
  const props = { client, address: '[]', onSelect: vi.fn(), onBusyChange: vi.fn() };
  const { rerender, unmount } = render(<GoogleAddressSearch {...props} />);
  const change = (changed: Partial<GoogleAddressSearchProps>) =>
    rerender(<GoogleAddressSearch {...props} {...changed} />);
  return { ...props, change, unmount };
}

async function pickMainStreet() {
  type('Main');
  await wait(300 + REPLY_MS);
  fireEvent.click(screen.getByRole('button', { name: 'Main St' }));
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('only a pause in typing asks, and only the newest reply shows', async () => {
  const { client } = showSearch();
  for (const [text, pause] of [
    ['El ', 400],
    ['Elk', 200],
    ['Elm', 400],
    ['Main', REPLY_MS],
  ] as const) {
    type(text);
    await wait(pause);
  }
  expect(client.suggest.mock.calls.map(([text]) => text)).toEqual(['Elm', 'Main']);
  expect(screen.queryByRole('button')).toBeNull();
  await wait(300);
  expect(screen.getByRole('button').textContent).toBe('Main St');
});

test('a pick holds the form back until it is filled, and ends the search’s session', async () => {
  const { client, onSelect, onBusyChange } = showSearch();
  await pickMainStreet();
  expect(onBusyChange).toHaveBeenLastCalledWith(true);
  await wait(REPLY_MS);
  expect(onSelect).toHaveBeenCalledExactlyOnceWith(MAIN_STREET);
  expect(onBusyChange).toHaveBeenLastCalledWith(false);

  type('Elm');
  await wait(300);
  const [first, next] = client.suggest.mock.calls.map(([, session]) => session);
  expect(client.resolve.mock.calls[0]?.[1]).toBe(first);
  expect(next).not.toBe(first);
});

test.each<[string, (search: ReturnType<typeof showSearch>) => void]>([
  ['typing on', () => type('Elm')],
  ['editing a plain field', ({ change }) => change({ address: '["1 Elm"]' })],
  ['saving', ({ change }) => change({ disabled: true })],
  ['leaving', ({ unmount }) => unmount()],
])('%s drops the place that is being looked up and frees the form', async (_, interrupt) => {
  const search = showSearch();
  await pickMainStreet();
  interrupt(search);
  expect(search.client.resolve.mock.calls[0]?.[2]?.aborted).toBe(true);
  await wait(REPLY_MS);
  expect(search.onSelect).not.toHaveBeenCalled();
  expect(search.onBusyChange).toHaveBeenLastCalledWith(false);
});

test('every failure points to the plain fields', async () => {
  const { client, onBusyChange, change } = showSearch();
  client.resolve.mockRejectedValue(new Error('Gone'));
  await pickMainStreet();
  await wait(0);
  screen.getByText('Could not fill this address. Try again or enter it below.');
  expect(onBusyChange).toHaveBeenLastCalledWith(false);

  client.suggest.mockRejectedValue(new Error('Gone'));
  type('Elm');
  await wait(300);
  screen.getByText('Google search is unavailable. You can enter the address below.');

  change({ client: null });
  expect(document.body.textContent).toBe('You can enter the address below.');
});
