import { Button, space, type ButtonProps } from '@brivel/ui';
import { memo } from 'react';
import type { CheckoutPanelProps } from './checkout.types';

/** Whether the button stands beside the sums, always in sight, or scrolls with the other options. */
export const pinsDiscount = ({ isColumn, room }: CheckoutPanelProps): boolean => isColumn && room !== 'least';

export const DiscountButton = memo(function DiscountButton({ onPress, style }: Pick<ButtonProps, 'onPress' | 'style'>) {
  return (
    <Button
      variant="secondary"
      label="Set Discount/Coupon"
      onPress={onPress}
      style={[{ paddingHorizontal: space.xs }, style]}
    />
  );
});
