/*
 * Checks that Text drops its fixed line height once the font scale passes the limit on the
 * letters' growth, here somewhere from 1.3 up to 1.5.
 */
import { render, screen } from '@testing-library/react';
import { Dimensions } from 'react-native';
import { expect, test, vi } from 'vitest';
import { Text } from '../index';

test('lines grow no further than their letters', () => {
  const hasLineHeight = [1, 1.3, 1.5, 2].map((fontScale) => {
    // PixelRatio.getFontScale reads Dimensions, so this sets the scale that Text sees.
    vi.spyOn(Dimensions, 'get').mockReturnValue({ width: 360, height: 780, scale: 2, fontScale });
    const { unmount } = render(<Text variant="heading">Total</Text>);
    const isSet = screen.getByText('Total').className.includes('lineHeight');
    unmount();
    return isSet;
  });
  expect(hasLineHeight).toEqual([true, true, false, false]);
});
