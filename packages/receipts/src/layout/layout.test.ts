/*
 * Checks how receipt layouts are merged, reduced for storage and read back, and how a shop's name
 * is put into the thanks. Each table row pairs an input with just the differences that should be
 * stored. The other tests cover unreadable text and the independence of one layout from the next.
 */
import { expect, test } from 'vitest';
import {
  applyThankYouTemplate,
  compactReceiptLayoutV1,
  DEFAULT_RECEIPT_LAYOUT_V1,
  mergeReceiptLayoutV1,
  parseReceiptLayoutV1Json,
} from '../index';

test.each<[string, object, object]>([
  [
    'values out of range fall back, each by itself',
    {
      version: 7,
      paperWidthChars: 57,
      kitchenTicketTextMultiplier: 3.5,
      kitchenTicketFontScale: 'JUMBO',
      customerReceiptFontScale: 'jumbo',
      other: 1,
    },
    { customerReceiptFontScale: 'jumbo' },
  ],
  [
    'the multiplier may be text, the width may not',
    { paperWidthChars: '48', kitchenTicketTextMultiplier: '3' },
    { kitchenTicketTextMultiplier: 3 },
  ],
  ['a width is rounded down', { paperWidthChars: 24.9 }, { paperWidthChars: 24 }],
  [
    'null switches off, but leaves an indent alone',
    {
      customerReceipt: {
        totals: { show: null, label: '' },
        lineItems: { modifierIndent: null },
        footer: { customText: null },
      },
    },
    { customerReceipt: { totals: { show: false, label: '' }, footer: { customText: null } } },
  ],
  [
    'wording keeps empty and unknown entries',
    { textCopy: { customer: { servedBy: '', paid: 'Paid', extra: 'x' } } },
    { textCopy: { customer: { servedBy: '', extra: 'x' } } },
  ],
])('%s', (_, given, differences) => {
  const stored = compactReceiptLayoutV1(given);
  // The version comes out as 1 even where 7 was given. The strict comparison also fails on keys
  // that hold undefined, so a dropped default must be gone altogether.
  expect(stored).toStrictEqual({ version: 1, ...differences });
  // Storing must lose nothing: reading the compact text back has to equal merging the original
  // input.
  expect(parseReceiptLayoutV1Json(JSON.stringify(stored))).toStrictEqual(mergeReceiptLayoutV1(given));
});

// The last two are valid JSON, but neither a number nor a list is a layout, so they must end in
// the defaults too.
test.each([undefined, ' ', '{broken', '7', '[]'])('stored text %j gives the defaults', (text) => {
  expect(parseReceiptLayoutV1Json(text)).toEqual(DEFAULT_RECEIPT_LAYOUT_V1);
});

test("editing one layout doesn't change the next", () => {
  const edited = mergeReceiptLayoutV1();
  edited.customerReceipt.totals.show = false;
  edited.textCopy.customer.total = 'Suma';
  // The edits reach into nested objects, so a merge that copied only the top level would show them
  // here.
  for (const layout of [mergeReceiptLayoutV1(), DEFAULT_RECEIPT_LAYOUT_V1]) {
    expect([layout.customerReceipt.totals.show, layout.textCopy.customer.total]).toEqual([true, 'Total']);
  }
});

test("a shop's name goes into the thanks as it is", () => {
  // In a plain replacement text "$&" would stand for the matched "{name}". The name is also
  // trimmed, and both places are filled.
  expect(applyThankYouTemplate('{name}, {name}!', ' Dollar$&More ')).toBe('Dollar$&More, Dollar$&More!');
  expect(applyThankYouTemplate('Visit {name}', ' ')).toBe('Visit us');
});
