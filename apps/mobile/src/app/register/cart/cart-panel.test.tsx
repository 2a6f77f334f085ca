import { render, screen, within } from '@testing-library/react';
import { expect, test, vi } from 'vitest';
import { button, isDisabled, press, shows } from '../testing/show-sale';
import { complianceView, lineView } from '../testing/views';
import { CartPanel, type CartPanelProps } from './cart-panel';

const handlers = {
  onIncreaseLine: vi.fn(),
  onDecreaseLine: vi.fn(),
  onRemoveLine: vi.fn(),
  onEditCartLine: vi.fn(),
  onReuseSpecial: vi.fn(),
  onOpenLineDiscount: vi.fn(),
  onPrintCartLineLabel: vi.fn(),
  onPrintAllLabels: vi.fn(),
};
const panel = (props: Partial<CartPanelProps>) => (
  <CartPanel cart={[lineView('a', 'Taco')]} itemCount={1} showPrintLabel {...handlers} {...props} />
);

test('each kind of line has only the controls that suit it, and they name their own line', async () => {
  const cart = [
    lineView('a', 'Taco', { discountLabel: 'Half Order' }),
    lineView('b', 'Keypad Product', { lineType: 'custom' }),
    lineView('c', 'Part', { lineType: 'bundle_child', editable: false }),
  ];
  render(panel({ cart, reusableSpecialLineIds: new Set(['a']) }));
  const line = (name: string) => within(screen.getByRole('group', { name }));
  const words = (name: string) =>
    line(name)
      .getAllByRole('button')
      .map((each) => each.textContent)
      .filter(Boolean);
  expect(words('Taco')).toEqual(['Taco$4.25$4.25 each', 'Reuse special', 'Label', 'Edit discount', 'Remove']);
  expect(words('Keypad Product').slice(1)).toEqual(['Add discount', 'Remove']);
  expect(words('Part')).toEqual(['Label', 'Remove']);

  await press(button('Decrease quantity of Part'));
  await press(line('Keypad Product').getByRole('button', { name: 'Remove' }));
  expect([handlers.onDecreaseLine.mock.lastCall, handlers.onRemoveLine.mock.lastCall]).toEqual([['c'], ['b']]);
});

test('a removed line leaves the keyboard in the cart', () => {
  const [taco, corn] = [lineView('a', 'Taco'), lineView('b', 'Corn', { note: 'no salt' })];
  const { rerender } = render(panel({ cart: [taco, corn] }));
  expect(shows('no salt')).toBe(true);
  within(screen.getByRole('group', { name: 'Corn' }))
    .getByRole('button', { name: 'Remove' })
    .focus();
  rerender(panel({ cart: [taco] }));
  expect(document.activeElement).toBe(screen.getByRole('group', { name: 'Cart' }));
});

test('a change of one line draws no other again', () => {
  const drawn = vi.fn(() => 4.25);
  const other = Object.defineProperty(lineView('b', 'Horchata'), 'lineTotal', { get: drawn });
  const { rerender } = render(panel({ cart: [lineView('a', 'Taco'), other] }));
  drawn.mockClear();
  rerender(panel({ cart: [lineView('a', 'Taco', { lineTotal: 8.5 }), other], itemCount: 3 }));
  expect([shows('$8.50'), drawn.mock.calls.length]).toEqual([true, 0]);
});

test('an empty cart has no limits to show and no labels to print', () => {
  render(panel({ cart: [], itemCount: 0, cannabisCompliance: complianceView() }));
  expect([shows('Adult-use limits'), isDisabled(button('Print all labels'))]).toEqual([false, true]);
});

test('without notices the card keeps its figures and the routing notice, but not the block', () => {
  const cannabisCompliance = complianceView({}, { blockedMessage: 'Blocked.', routingNotice: 'Held for reporting.' });
  const { rerender } = render(panel({ cannabisCompliance, showPurchaseLimitNotices: false }));
  expect(['Flower: 3.5 g (53.2 g left)', 'Held for reporting.', 'Blocked.'].map(shows)).toEqual([true, true, false]);
  rerender(panel({ cannabisCompliance }));
  screen.getByText('Blocked.');
});

test('the dispense room can be chosen, unless the register is bound to one', async () => {
  const onCannabisRoomTypeChange = vi.fn();
  const room = {
    cannabisCompliance: complianceView(),
    cannabisRoomType: 'consumption',
    onCannabisRoomTypeChange,
  } as const;
  const { rerender } = render(panel(room));
  await press(screen.getByRole('radio', { name: 'Retail' }));
  expect(onCannabisRoomTypeChange.mock.calls).toEqual([['retail']]);
  rerender(panel({ ...room, cannabisRoomSelectionLocked: true }));
  expect([screen.queryAllByRole('radio'), shows('Consumption Area')]).toEqual([[], true]);
});

test.each([
  [{ eligible: true }, 'Switch entire cart to adult use'],
  [{ eligible: false, reason: 'Under 21.' }, 'Adult-use fallback unavailable: Under 21.'],
] as const)('an unverified patient over the allotment, with the fallback %o', (fallback, words) => {
  const violations = [{ code: 'MEDICAL_ALLOTMENT_EXCEEDED', message: 'Too much.' } as const];
  const cannabisCompliance = complianceView({ mode: 'MEDICAL', violations, fallback });
  render(panel({ cannabisCompliance, onSwitchEntireCartToAdultUse: vi.fn() }));
  for (const text of [words, 'State verification required', 'Balance before: Unavailable']) screen.getByText(text);
});
