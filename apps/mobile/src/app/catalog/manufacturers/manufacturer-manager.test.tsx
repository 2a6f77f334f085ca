import { settle } from '@brivel/api/testing';
import { catalogEditRepository, productManufacturer } from '@brivel/catalog';
import type { ProductDetail } from '@brivel/records';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { type } from '../../../testing/controls';
import { ManufacturerManager } from './manufacturer-manager';

const saveButton = () => screen.getByRole('button', { name: 'Save manufacturer changes' });

async function press(...controls: (string | HTMLElement)[]) {
  for (const control of controls) fireEvent.click(typeof control === 'string' ? screen.getByText(control) : control);
  await act(settle);
}

async function open() {
  const menu = new Map<number, ProductDetail>(
    ['Acme', 'Acme Co', 'Mesa'].map((manufacturer, at) => [
      at + 1,
      { id: at + 1, productCannabisModel: { manufacturer } },
    ]),
  );
  const locked = new Set<number>();
  const written: number[] = [];
  vi.spyOn(catalogEditRepository, 'fetchProductsIncludingInactive').mockImplementation(async () => [...menu.values()]);
  vi.spyOn(catalogEditRepository, 'fetchProduct').mockImplementation(async (id) => menu.get(id) ?? { id });
  vi.spyOn(catalogEditRepository, 'updateProduct').mockImplementation(async (_store, _menu, id, record) => {
    if (locked.has(id)) throw new Error('Locked.');
    written.push(id);
    menu.set(id, { ...record, id });
  });
  const onSaved = vi.fn<(products: ProductDetail[]) => void>();
  render(<ManufacturerManager storeId={3} menuId={8} onClose={vi.fn()} onSaved={onSaved} />);
  await act(settle);
  return { locked, written, savedNames: () => onSaved.mock.lastCall?.[0].map(productManufacturer) };
}

test('renames and combinations are one plan, and a retry writes only what failed', async () => {
  const { locked, written, savedNames } = await open();
  type('New name for Acme', ' ACME ');
  expect(saveButton().textContent).toBe('Save 0 changes');
  type('New name for Mesa', 'high mesa llc');
  type('Search manufacturers', 'acme');
  await press('Combine duplicates', 'Acme', 'Acme Co');
  type('Final manufacturer name', 'acme inc');
  screen.getByText('2 products will use Acme INC.');
  await press('Add combination to plan');
  expect(screen.getAllByText('1 product · Already in plan')).toHaveLength(2);

  locked.add(2);
  await press(saveButton());
  screen.getByText('2 updated · 0 changed elsewhere · 1 failed');
  screen.getByText('1 products could not be saved. Tap Save changes again to retry.');
  locked.clear();
  await press(saveButton());
  expect([written, savedNames()]).toEqual([
    [1, 3, 2],
    ['Acme INC', 'Acme INC', 'High Mesa LLC'],
  ]);
  expect([saveButton().textContent, screen.queryByRole('alert')]).toEqual(['Save 0 changes', null]);
});

test('a name with a rename pending is not combined as well', async () => {
  await open();
  type('New name for Acme', 'Zenith');
  await press('Combine duplicates', 'Acme', 'Mesa');
  type('Final manufacturer name', 'Both');
  await press('Add combination to plan');
  screen.getByText('A manufacturer is already included in another change.');
  expect(saveButton().textContent).toBe('Save 1 change');
});

test("a menu that can't be read says so", async () => {
  vi.spyOn(catalogEditRepository, 'fetchProductsIncludingInactive').mockRejectedValue(new Error('No connection.'));
  render(<ManufacturerManager storeId={3} menuId={8} onClose={vi.fn()} onSaved={vi.fn()} />);
  await screen.findByText('Manufacturers could not be loaded. Close and try again.');
});
