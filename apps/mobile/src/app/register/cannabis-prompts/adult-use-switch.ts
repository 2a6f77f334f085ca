import { askToConfirm } from '@brivel/core';
import type { SaleRegister } from '../sale-register';

export async function askToSwitchToAdultUse({ actions }: SaleRegister): Promise<void> {
  const message =
    'Every cannabis line will use adult-use pricing, taxes, inventory eligibility, and transaction limits.';
  if (await askToConfirm({ title: 'Switch entire cart to adult use?', message, confirm: 'Switch cart' }))
    actions.onSwitchEntireCartToAdultUse();
}
