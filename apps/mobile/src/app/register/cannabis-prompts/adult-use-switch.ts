import { confirm } from '../confirm';
import type { SaleRegister } from '../sale-register';

export async function askToSwitchToAdultUse({ actions }: SaleRegister): Promise<void> {
  const message =
    'Every cannabis line will use adult-use pricing, taxes, inventory eligibility, and transaction limits.';
  if (await confirm('Switch entire cart to adult use?', message, 'Switch cart')) actions.onSwitchEntireCartToAdultUse();
}
