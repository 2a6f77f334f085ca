import type { Script, SentRequest } from '@brivel/api/testing';
import { asRecord } from '@brivel/core/values';
import { getStripeOfflineReconcileService } from '@brivel/payments';
import { cartLine } from '@brivel/payments/testing';
import { openRegister } from './open-register';

export const CREATE_ORDER = 'POST order/cashier/checkout';
export const SAVE_ORDER = 'POST order/kiosk/save';
export const PAY_CASH = 'POST order/paid/cash/44';

/** A taco of 10.00, 10.80 with tax, on a register whose service makes order 44 with the total that it is sent. */
export async function openSale(setup: Parameters<typeof openRegister>[0] = {}) {
  let totalAmount: unknown;
  const keepOrder = ({ body }: SentRequest) => {
    ({ totalAmount } = asRecord(body));
    return { id: 44 };
  };
  const script: Script = {
    [CREATE_ORDER]: keepOrder,
    [SAVE_ORDER]: keepOrder,
    'GET order/admin/44': () => ({ id: 44, paid: false, totalAmount }),
    'GET payment-gateway/client/stripe/location/3': [{ id: 'tml_1' }],
    ...setup.script,
  };
  const opened = await openRegister({
    ...setup,
    script,
    ticket: { cart: [cartLine()], selectedTipPercent: 0, ...setup.ticket },
  });
  // It outlives a test, and the last one's card would keep this order from being paid.
  await getStripeOfflineReconcileService().clear();
  const bodiesOf = (line: string) =>
    opened.service.requests.filter(({ method, path }) => `${method} ${path}` === line).map(({ body }) => body);
  return { ...opened, bodiesOf, keepOrder };
}
