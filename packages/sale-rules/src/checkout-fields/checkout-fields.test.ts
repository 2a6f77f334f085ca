/*
 * Checks the checkout form from its field list to its saved rows: which fields an order type asks
 * for, how their options and defaults are read, what the form starts with, and what validation
 * refuses. Fields and rows are built by small helpers, and times are compared in a named zone with
 * a fixed clock, so the results don't depend on the machine's own zone or date.
 */
import { describe, expect, test } from 'vitest';
import {
  applyOrderTypeCheckoutFieldRequirements,
  buildCheckoutDataList,
  buildCheckoutInitialValues,
  checkoutFieldDefaultText,
  checkoutFieldOptions,
  getEffectiveCheckoutFields,
  pickupFieldHint,
  PREORDER_KITCHEN_LEAD_FIELD_NAME as LEAD,
  PREORDER_KITCHEN_RELEASE_FIELD_NAME as RELEASE,
  resolvePreorderKitchenLeadMinutesFromRows,
  resolveScheduledPickupAtFromRows,
  validateCheckoutFields,
  type CheckoutFieldSource,
} from '.';

const named = (...names: string[]) => names.map((fieldName) => ({ fieldName }));
/**
 * A star marks a required field, so one list shows presence, order and requirement together.
 */
const listed = (fields: CheckoutFieldSource[]) =>
  fields.map((field) => `${String(field.fieldName)}${field.required ? '*' : ''}`);
const rowsOf = (values: Record<string, string>) =>
  Object.entries(values).map(([fieldName, fieldValue]) => ({ fieldName, fieldValue }));

describe('the fields of an order type', () => {
  // Fields are recognised by meaning, so "Customer" and "Pick-up Date" stop a second name or date
  // from being added, and they stay optional as configured. A name that isn't required is dropped
  // for DINE_IN, which would otherwise ask for it, but kept for RETAIL unless the explicit
  // configuration is respected. In the last row only the first phone field becomes required.
  test.each([
    ['PREORDER', [], {}, ['Name*', 'Phone*', 'Pickup Date*', 'Pickup Time*', LEAD]],
    [
      'PREORDER',
      ['Customer', 'Mobile phone', 'Pick-up Date'],
      {},
      ['Customer', 'Mobile phone', 'Pick-up Date', 'Pickup Time*', LEAD],
    ],
    ['KIOSK_DRIVE_THRU', [' Table No. '], {}, []],
    ['PHONE_PICKUP', [], {}, ['Name*', 'Phone*']],
    ['DINE_IN', ['Name'], { requireCustomerName: false }, []],
    ['RETAIL', ['Name'], { requireCustomerName: false }, ['Name']],
    ['RETAIL', ['Name'], { requireCustomerName: false, respectExplicitConfig: true }, []],
    ['PREORDER', [], { respectExplicitConfig: true }, []],
    ['PHONE_ORDER', ['Phone', 'Work phone'], { respectExplicitConfig: true }, ['Phone*', 'Work phone']],
  ])('%s with %j and %j', (kind, names, options, expected) => {
    expect(listed(applyOrderTypeCheckoutFieldRequirements({ kind }, named(...names), options))).toEqual(expected);
  });

  test("a form adds a preorder's release time and requires a phone pickup's phone", () => {
    const options = { isPreorderOrder: true, isPhonePickupOrder: true };
    const form = getEffectiveCheckoutFields(named('Table', 'Phone'), options);
    expect(listed(form)).toEqual(['Phone*', RELEASE]);
    // Running the result through again must not add a second release field.
    expect(getEffectiveCheckoutFields(form, options)).toEqual(form);
  });
});

// A JSON list gives options but no default text, so the default comes from defaultValue, without
// its JSON quotes. Text that isn't valid JSON, such as "[broken", is kept as plain text.
test.each([
  ['["Small", "", "Large"]', ['Small', 'Large'], 'fallback'],
  [' a, ,b ', ['a', 'b'], 'a, ,b'],
  ['"quoted"', ['quoted'], 'quoted'],
  ['[broken', ['[broken'], '[broken'],
  [null, [], 'fallback'],
])('options and default of the stored value %j', (fieldValueObject, options, text) => {
  const field = { fieldValueObject, defaultValue: '"fallback"' };
  expect([checkoutFieldOptions(field), checkoutFieldDefaultText(field)]).toEqual([options, text]);
});

test('a form starts from saved rows, then from defaults, and saves only what is filled', () => {
  const fields = [
    { fieldName: 'Extras', fieldType: 'Checkbox' },
    { fieldName: ' Note ', fieldType: 'Textarea', defaultValue: 'none' },
    { fieldName: 'Car', fieldType: 'Input Field', defaultValue: 'red' },
    { fieldName: 'Size', fieldType: 'Dropdown', defaultValue: 'small' },
    { fieldName: 'Date', fieldType: 'date' },
  ];
  // Note was saved as empty, and that must win over its default "none"; otherwise a cleared field
  // would fill up again.
  const saved = rowsOf({ Extras: 'a, b,,c', Note: '' });
  const values = buildCheckoutInitialValues(fields, saved, { defaultPickupDate: '2026-07-04' });
  expect(values).toEqual({ Extras: ['a', 'b', 'c'], Note: '', Car: 'red', Size: '', Date: '2026-07-04' });
  // Blank values and the stray key, which belongs to no field, produce no row. The table number
  // arrives separately, is trimmed, and becomes a row of its own.
  expect(buildCheckoutDataList(fields, { ...values, Stray: 'x' }, ' 4 ')).toEqual(
    rowsOf({ Extras: 'a,b,c', Car: 'red', Date: '2026-07-04', Table: '4' }),
  );
});

describe('preorders', () => {
  const pickup = { 'Pickup Date': '2026-07-06', 'Pickup Time': '12:00' };
  const inDenver = { ...pickup, 'Store Timezone': 'America/Denver' };

  test("pickup is read in the given zone, else in the order's", () => {
    // Denver is six hours behind UTC in July, so noon there is 18:00Z. A zone passed in overrides
    // the one among the rows.
    expect(resolveScheduledPickupAtFromRows(rowsOf(inDenver))).toBe(Date.parse('2026-07-06T18:00Z'));
    expect(resolveScheduledPickupAtFromRows(rowsOf(inDenver), 'UTC')).toBe(Date.parse('2026-07-06T12:00Z'));
  });

  // An explicit release time outranks the minutes: 11:20 for a noon pickup is a lead of 40, not
  // 15. A release after pickup gives null and doesn't fall back to the 15.
  test.each([
    [{ [LEAD]: '15.0' }, 15],
    [{ [LEAD]: '1441' }, null],
    [{ [LEAD]: ' ' }, null],
    [{ [LEAD]: '15', [RELEASE]: '2026-07-06T11:20' }, 40],
    [{ [LEAD]: '15', [RELEASE]: '2026-07-06T12:01' }, null],
  ])('the kitchen lead of %j', (values, lead) => {
    expect(resolvePreorderKitchenLeadMinutesFromRows(rowsOf({ ...inDenver, ...values }))).toBe(lead);
  });

  test.each([
    [{}, null],
    [{ 'Pickup Date': '2026-07-04' }, 'Pickup date and time must be in the future.'],
    [{ [LEAD]: '1440' }, null],
    [{ [LEAD]: '1.5' }, 'Send to kitchen minutes must be a whole number from 0 to 1440.'],
    [{ [RELEASE]: '2026-07-06T12:00' }, null],
    [{ [RELEASE]: '2026-07-06T12:01' }, 'Kitchen release must be at or before pickup.'],
    [{ [RELEASE]: '2026-07-05T12:00' }, null],
    [{ [RELEASE]: '2026-07-05T11:59' }, 'Kitchen release can be up to 24 hours before pickup.'],
    [{ 'Pickup Date': '2026-07-05', [RELEASE]: '2026-07-04T12:00' }, null],
    [{ 'Pickup Date': '2026-07-05', [RELEASE]: '2026-07-04T11:59' }, 'Kitchen release must be now or in the future.'],
  ])('validating %j', (values, error) => {
    // The clock stands at 12:00:30 in Denver. A pickup at 12:00 that day is already past, yet a
    // release at 12:00 passes, since the current minute still counts as now. With pickup at noon
    // the next day, a release at 11:59 is both past and 1441 minutes ahead; the message about the
    // past comes first.
    const options = { isPreorderOrder: true, timezone: 'America/Denver', now: Date.parse('2026-07-04T18:00:30Z') };
    const fields = named('Pickup Date', 'Pickup Time', LEAD);
    expect(validateCheckoutFields(fields, { ...pickup, ...values }, options)).toBe(error);
  });

  test('a pickup that is typed as its hints show it is understood', () => {
    // The pattern takes the sample out of each hint, 2026-12-31 and 09:30, so a hint can't drift
    // away from what the parser accepts.
    const shown = named('Pickup Date', 'Pickup Time').map((field) => pickupFieldHint(field)?.match(/[\d:-]{5,}/)?.[0]);
    const values = { 'Pickup Date': shown[0] ?? '', 'Pickup Time': shown[1] ?? '' };
    expect(resolveScheduledPickupAtFromRows(rowsOf(values), 'UTC')).toBeGreaterThan(0);
  });
});

// Punctuation is refused in a numeric field, but a phone pickup accepts a formatted number and
// checks that it is complete instead, so the bare digits "12" fail there. The numeric mark is 1
// here, not true, and must still count.
test.each([
  [' ', false, 'Phone is required.'],
  ['(505) 246-8013', false, 'Phone must be numeric.'],
  ['(505) 246-8013', true, null],
  ['12', true, 'Enter a valid US-format area code and phone number.'],
])('%j in a numeric phone field, phone pickup %j', (Phone, isPhonePickupOrder, error) => {
  const fields = [{ fieldName: 'Phone', required: true, numOnly: 1 }];
  expect(validateCheckoutFields(fields, { Phone }, { isPhonePickupOrder })).toBe(error);
});
