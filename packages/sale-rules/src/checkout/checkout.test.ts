import { expect, test } from 'vitest';
import { cartLine } from '../testing/cart-lines';
import {
  calculateCheckoutDraft,
  calculateCheckoutTotals,
  canSaveTicket,
  computeCheckoutDraft,
  debitReaderEnabled,
  getSelectedTableLabel,
  isCheckoutReady,
  orderTypeIdOrFirst,
  parseExciseRateFromSetting,
  parseTaxRateFromSetting,
  sanitizeCheckoutFieldValue,
  type CheckoutTotalsInput,
} from '.';

const tenDollars = { subtotal: 10, salesTaxRate: 0.08, tipPercent: 18 };

test.each<[string, Partial<CheckoutTotalsInput>, number[]]>([
  ['the tip is not taxed', {}, [1.8, 0.8, 0, 12.6]],
  ['the tip is taxed', { salesTaxMode: 'subtotal_plus_tip' }, [1.8, 0.94, 0, 12.74]],
  ['no tip', { tip: { mode: 'none' } }, [0, 0.8, 0, 10.8]],
  ['a negative tip', { tip: { mode: 'fixed', dollars: -5 } }, [0, 0.8, 0, 10.8]],
  ['exempt, but not from excise', { taxExempt: true, exciseRate: 0.12, exciseTaxableSubtotal: 5 }, [1.8, 0, 0.6, 12.4]],
])('tip, tax, excise and total: %s', (_, options, expected) => {
  const { tip, tax, exciseTax, total } = calculateCheckoutTotals({ ...tenDollars, ...options });
  expect([tip, tax, exciseTax, total]).toEqual(expected);
});

test("a cart's draft remembers the rates that it was worked out with", () => {
  const cart = [cartLine({ quantity: 3, lineDiscount: { label: 'Half', mode: 'percent', value: 50 } }), cartLine()];
  const options = { exciseTaxRate: 0.12, exciseTaxableSubtotal: 10, skipSalesTax: true };
  expect(calculateCheckoutDraft(cart, 0.08, 18, { ...options, tip: { mode: 'fixed', dollars: 5 } })).toStrictEqual({
    subtotal: 25,
    tax: 0,
    exciseTax: 1.2,
    tip: 5,
    total: 31.2,
    taxInclusiveContext: { salesRate: 0, exciseRate: 0.12, exciseShare: 0.4, tipRate: 0, fixedTip: 5, taxTip: false },
  });
  expect(calculateCheckoutDraft([], 0.08, 0).taxInclusiveContext?.exciseShare).toBe(0);
});

test('order lines bear excise only when asked, and then all of them', () => {
  const lines = [{ unitPrice: 10, qty: 2 }];
  expect(computeCheckoutDraft(lines, 0, 0, { exciseRate: 0.12 }).exciseTax).toBe(0);
  expect(computeCheckoutDraft(lines, 0, 0, { exciseRate: 0.12, applyExcise: true }).exciseTax).toBe(2.4);
});

test('a rate is read as a percentage only above 1', () => {
  const settings = [{ value: '8.25' }, { taxValue: 0.07 }, { rate: 1 }, { value: ' ', rate: 5 }, null];
  expect(settings.map(parseTaxRateFromSetting)).toEqual([0.0825, 0.07, 1, 0, 0]);
  expect(parseExciseRateFromSetting({ rate: 12 })).toBe(0.12);
});

test.each([
  ['8.25%', 0.0825],
  [' 8,25 % ', 0.0825],
  ['0.5%', 0.005],
  [' N/A ', 0],
  ['none', 0],
  ['-', 0],
  ['high', null],
  ['%', null],
  ['1,234.5', null],
])('the rate "%s" is read, or refused, but taken for none only when it says so', (value, rate) => {
  for (const read of [parseTaxRateFromSetting, parseExciseRateFromSetting]) {
    if (rate === null) expect(() => read({ value })).toThrow(`The tax rate "${value}" is no number.`);
    else expect(read({ value })).toBeCloseTo(rate, 12);
  }
});

test.each([
  ['complete', {}, true, true],
  ['empty', { cart: [] }, false, false],
  ['no order type', { selectedOrderTypeId: 0 }, false, false],
  ['a blank required field', { checkoutFieldValues: { Name: ' ' } }, false, false],
  ['a field named like a built-in', { checkoutFields: [{ fieldName: 'constructor', required: true }] }, false, false],
  ['dine-in without a table', { serviceMode: 'dine_in' }, true, false],
])('a ticket that is %s', (_, fields, saves, charges) => {
  const ticket = {
    cart: [cartLine()],
    selectedOrderTypeId: 1,
    serviceMode: 'pickup',
    selectedTableId: null,
    checkoutFields: [{ fieldName: 'Name', required: true }],
    checkoutFieldValues: { Name: 'Ana' },
    ...fields,
  };
  expect([canSaveTicket(ticket), isCheckoutReady(ticket, true), isCheckoutReady(ticket, false)]).toEqual([
    saves,
    charges,
    false,
  ]);
});

test('a store without tables charges a dine-in ticket without one', () => {
  const entries = { checkoutFields: [], checkoutFieldValues: {} };
  const ticket = {
    ...entries,
    cart: [cartLine()],
    selectedOrderTypeId: 1,
    serviceMode: 'dine_in',
    selectedTableId: null,
  };
  expect([isCheckoutReady(ticket, true, false), isCheckoutReady(ticket, true, true)]).toEqual([true, false]);
});

test("the ticket's choices fall back when the store no longer has them", () => {
  const orderTypes = [{ id: 1, active: false }, { id: 2 }];
  expect([1, 9].map((id) => orderTypeIdOrFirst(id, orderTypes))).toEqual([1, 2]);
  expect(getSelectedTableLabel([{ id: 1, label: '' }], 1, 'dine_in')).toBe('Unassigned table');
  expect(sanitizeCheckoutFieldValue({ numOnly: true }, '(505) 246-8013')).toBe('5052468013');
});

test.each([
  [' Cannabis ', 'shop', '1', true],
  ['cannabis', 'shop', true, true],
  ['cannabis', 'shop', 'TRUE', false],
  ['cannabis', 'shop', 1, false],
  ['cannabis', ' ', '1', false],
  ['retail', 'shop', '1', false],
])('the debit reader for %j, tenant %j, setting %j', (business, tenant, setting, enabled) => {
  expect(debitReaderEnabled(business, tenant, setting)).toBe(enabled);
});
