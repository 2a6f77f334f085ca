/**
 * The one exception. These controls have a screen-reader label of the product's own wording, which doesn't repeat the
 * words on them ("Close order setup" on "Done"), as WCAG 2.5.3 would have it. A new control must not join them.
 */
const LABELS: readonly (string | RegExp)[] = [
  'Try the live demo',
  'New employee',
  'Close order setup',
  'Scan a coupon or product',
  'Edit order details',
  /^View customer activity for /,
  /, \d+ products?$/,
  /^Current check: /,
  'Device status',
  'Printer help',
  /^Print labels for \d/,
  'Edit cannabis details and strain tag',
  'Scan guest offer QR or barcode',
];

export const isWordedApart = (label: string): boolean =>
  LABELS.some((known) => (typeof known === 'string' ? known === label : known.test(label)));
