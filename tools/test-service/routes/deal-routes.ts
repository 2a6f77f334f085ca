import { recordsIn, statedNumber } from '@brivel/core/values';
import { route } from '@brivel/demo';
import { parseBundleRow, quoteBundleOffline } from '@brivel/sale-rules';
import { demoAnswerWith, type StaffRequest, type StaffRoute } from '../demo-bridge';

const activeDeals = ({ business }: StaffRequest) => business.deals.filter(({ active }) => active);

function dealOf({ business }: StaffRequest, dealId: string) {
  const deal = business.deals.find(({ id }) => id === Number(dealId));
  if (!deal) throw new Error('The deal was not found.');
  return deal;
}

function quote(request: StaffRequest, dealId: string) {
  const deal = parseBundleRow(dealOf(request, dealId));
  if (!deal || !dealOf(request, dealId).active) throw new Error('This deal is not on sale.');
  const items = recordsIn(request.body.selections).map(({ slotId, optionId, productId, quantity }) => ({
    slotId: statedNumber(slotId) ?? undefined,
    optionId: statedNumber(optionId) ?? undefined,
    productId: Number(productId),
    quantity: Number(quantity),
  }));
  return quoteBundleOffline(deal, items, request.state.products);
}

/** The demo's menu has no deals. */
export const dealRoutes: readonly StaffRoute[] = [
  route('GET', 'product-bundle/active/{n}', activeDeals),
  route('GET', 'product-bundle/{n}', dealOf),
  route('POST', 'product-bundle/{n}/quote', quote),
  route('GET', 'product/menu/{n}/pos-catalog', (request) => demoAnswerWith(request, { bundles: activeDeals(request) })),
];
