import { fireEvent, screen } from '@testing-library/react';
import { expect, test } from 'vitest';
import { button, press, shows, showSale } from '../testing/show-sale';

const customLineEditModal = { visible: true, lineId: 'c', name: ' ', unitPrice: 7 };
const price = () => screen.getByLabelText<HTMLInputElement>('Price');

test.each([
  ['0', 0, false],
  ['12.5 each', 12.5, false],
  ['-1', null, false],
  ['1 250', null, true],
  ['1,250', null, true],
])('the price "%s" gives %s', async (value, amount, isAdvised) => {
  const { actions } = await showSale({ customLineEditModal });
  fireEvent.change(price(), { target: { value } });
  await press(button('Update'));
  expect(actions.onConfirmCustomLineEdit.mock.calls).toEqual(amount === null ? [] : [['c', 'Custom Product', amount]]);
  expect(shows('Use a point for cents, like 12.50.')).toBe(isAdvised);
});

test('an abandoned edit is forgotten', async () => {
  const { change } = await showSale({ customLineEditModal });
  fireEvent.change(price(), { target: { value: '99' } });
  await change({ customLineEditModal: { ...customLineEditModal, visible: false } });
  await change({ customLineEditModal });
  expect(price().value).toBe('7');
});
