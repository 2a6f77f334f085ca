import { failure, heldReply, scriptAppService, settle, type Script } from '@brivel/api/testing';
import { catalogEditRepository } from '@brivel/catalog';
import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { toastMessage } from '@brivel/ui/messages';
import { act, cleanup, fireEvent, render, screen, within } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { type } from '../../../testing/controls';
import { BulkCannabisProductEditor } from './bulk-cannabis-product-editor';
import { BLANK_BULK_FORM, bulkFormProblem, type BulkField, type BulkForm } from './bulk-form';
import { createManagerPriceApproval } from './price-approval';

const POLICY = 'GET pos/policy?deviceId=&storeId=3';
const STRICT = { userPrivileges: { priceUpdatesWithoutManagerPin: false } };

async function press(name: string, role = 'button', place: Pick<typeof screen, 'getByRole'> = screen) {
  fireEvent.click(place.getByRole(role, { name }));
  await act(settle);
}

async function open(script: Script) {
  const service = scriptAppService({ 'GET product/1': { id: 1 }, 'GET product/2': { id: 2, basePrice: 0 }, ...script });
  const onSaved = vi.fn();
  const props = { productIds: [1, 2], storeId: 3, menuId: 8, onClose: vi.fn(), onSaved };
  render(<BulkCannabisProductEditor visible {...props} />);
  await press('Apply Selling price', 'switch');
  type('Bulk selling price', '12.50');
  return { onSaved, writes: () => service.requests.filter(({ method }) => method !== 'GET') };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  setActiveCashierSession({ cashierRole: 'CASHIER' });
});

test.each<[BulkField, Partial<BulkForm>, string | null]>([
  ['price', { price: '0' }, null],
  ['price', { price: ' ' }, 'Enter a valid selling price.'],
  ['price', { price: '1,50' }, 'Enter a valid selling price.'],
  ['price', { price: '-1' }, 'Enter a valid selling price.'],
  ['quantity', { quantity: '0' }, 'Enter a package quantity.'],
  ['manufacturer', { manufacturer: ' ' }, 'Enter a manufacturer.'],
  ['strainTag', {}, 'Choose a strain tag.'],
  ['unit', { reason: '  ' }, 'Enter an audit reason up to 160 characters.'],
])('%s on with %j: %s', (field, fields, problem) => {
  const form = { ...BLANK_BULK_FORM, enabled: new Set([field]), ...fields };
  expect(bulkFormProblem(form, [1], { storeId: 3, menuId: 8 })).toBe(problem);
});

test("a cashier's price change is sent only with a manager's ID and PIN, which no later prompt shows", async () => {
  const { writes, onSaved } = await open({ [POLICY]: STRICT });
  const prompt = async () => within(await screen.findByLabelText('Manager price approval'));
  await press('Update 2 products');
  type('Manager PIN', '9999');
  await press('Cancel', 'button', await prompt());
  expect([writes(), screen.queryByRole('alert')]).toEqual([[], null]);

  await press('Update 2 products');
  expect(screen.getByLabelText<HTMLInputElement>('Manager PIN').value).toBe('');
  type('Manager PIN', ' 1234 ');
  type('Manager user ID', '1.5');
  await press('Approve price update');
  screen.getByText('Enter the approving manager user ID and PIN.');
  type('Manager user ID', '7');
  await press('Approve price update');
  expect(writes()).toMatchObject([
    { body: { productIds: [1, 2], fixedPrice: 12.5, priceApprovalManagerId: 7, priceApprovalManagerPin: '1234' } },
  ]);
  await vi.waitFor(() => expect(onSaved).toHaveBeenCalledOnce());
});

test.each<[string, Script, number]>([
  ["a policy that can't be read", { [POLICY]: failure(403, 'Not now.') }, 0],
  ['a refused price', { [POLICY]: {}, 'PUT product/bulk-modify': failure(400, 'Not now.') }, 1],
])('%s is told, and stops the other fields', async (_, script, sent) => {
  const { writes, onSaved } = await open(script);
  await press('Apply Unit of measure', 'switch');
  await press('Update 2 products');
  screen.getByText('Not now.');
  expect([writes().length, onSaved.mock.calls]).toEqual([sent, []]);
});

test("a cashier's price is not sent under the role of a manager who took over while the products were read", async () => {
  const read = heldReply();
  vi.spyOn(catalogEditRepository, 'fetchProduct').mockImplementation((id) =>
    id === 1 ? read.reply().then(() => ({ id, basePrice: 9 })) : Promise.resolve({ id }),
  );
  const { writes } = await open({ [POLICY]: STRICT });
  await press('Update 2 products');
  cleanup();
  setActiveCashierSession({ cashierRole: 'STORE_MANAGER' });
  await read.release();
  await settle();
  expect(writes()).toEqual([]);
});

test('a refusal that comes after the editor is gone is still told', async () => {
  const toasts = vi.spyOn(toastMessage, 'errorToastWithClose').mockReturnValue();
  const write = heldReply();
  vi.spyOn(catalogEditRepository, 'bulkModifyProductPrice').mockImplementation(() =>
    write.reply().then(() => Promise.reject(new Error('Not now.'))),
  );
  await open({ [POLICY]: {} });
  await press('Update 2 products');
  cleanup();
  await write.release();
  expect(toasts.mock.calls).toEqual([['Not now.']]);
});

test('only the fields that are on are sent, and the next try covers only the products that failed', async () => {
  const update = vi.spyOn(catalogEditRepository, 'bulkUpdateCannabisProducts').mockResolvedValue({
    requestedCount: 2,
    updatedProductIds: [1],
    failed: [{ productId: 2, stage: 'PRODUCT', message: 'Locked.' }],
  });
  const { writes, onSaved } = await open({});
  await press('Apply Selling price', 'switch');
  await press('Apply Manufacturer', 'switch');
  await press('+ New manufacturer');
  type('New bulk manufacturer', ' mesa  llc');
  await press('Update 2 products');
  screen.getByText('1 product updated; 1 failed. Review the selection and try again.');
  await press('Update 1 product');

  const [first, second] = update.mock.calls.map(([, , request]) => request);
  expect([first?.compliance, first?.strainTagId, second?.productIds]).toEqual([
    { manufacturer: 'Mesa LLC' },
    undefined,
    [2],
  ]);
  expect(second?.requestKey).not.toBe(first?.requestKey);
  expect([writes(), onSaved.mock.calls]).toEqual([[], []]);
});

test('approval is not needed without a change or for a manager, and is refused beside a prompt or without a screen', async () => {
  const service = scriptAppService({ [POLICY]: STRICT });
  const { requestApproval, leave } = createManagerPriceApproval();
  expect([await requestApproval(null, 5), await requestApproval(12.5, '12.50')]).toEqual([undefined, undefined]);
  expect(service.requests).toEqual([]);

  const waiting = requestApproval(1, 2);
  await settle();
  expect(await requestApproval(1, 3)).toBeNull();
  const reading = requestApproval(1, 4);
  leave();
  expect([await waiting, await reading]).toEqual([null, null]);
  setActiveCashierSession({ cashierRole: 'STORE_MANAGER' });
  expect(await requestApproval(1, 2)).toBeUndefined();
});
