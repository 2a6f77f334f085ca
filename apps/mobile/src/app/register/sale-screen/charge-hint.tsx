import { useStore } from '@brivel/core';
import { chargeObstacle, formIssue } from '../checkout/charge-obstacle';
import { HintRow } from './hint-row';
import type { OfSale } from './sale-screen-flow';

/** Why Charge is disabled, beside it, and the way to where that is mended. */
export function ChargeHint({ sale }: OfSale) {
  const obstacle = useStore(sale.register, chargeObstacle);
  if (!obstacle) return null;
  return (
    <HintRow
      text={obstacle}
      accessibilityHint="Opens the order setup"
      onPress={() => sale.openSetup(obstacle === formIssue(sale.register.getState()) ? 'form' : 'ticket')}
    />
  );
}
