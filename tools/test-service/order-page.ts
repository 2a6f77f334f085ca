// oxlint-disable-next-line no-restricted-imports -- the flow without its screen, which no index offers
import { createOrderFlow } from '../../apps/mobile/src/app/orders/order-actions/order-flow';

/** An order's page under Orders, without its screen. */
export function openOrderPage(orderId: number) {
  const page = createOrderFlow({
    orderId,
    goBack: () => undefined,
    ensureAdminPin: async () => true,
    openSplit: () => undefined,
    onReaderAutoOpened: () => undefined,
  });
  const stops = [page.start(), page.focus()];
  return { page, leave: () => stops.forEach((stop) => stop()) };
}
