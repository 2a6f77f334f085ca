import { route } from '@brivel/demo';
import { demoAnswerWith, type StaffRequest, type StaffRoute } from './demo-bridge';

const activeDeals = ({ business }: StaffRequest) => business.deals.filter(({ active }) => active);

function dealOf({ business }: StaffRequest, dealId: string) {
  const deal = business.deals.find(({ id }) => id === Number(dealId));
  if (!deal) throw new Error('The deal was not found.');
  return deal;
}

/** The demo's menu has no deals. */
export const dealRoutes: readonly StaffRoute[] = [
  route('GET', 'product-bundle/active/{n}', activeDeals),
  route('GET', 'product-bundle/{n}', dealOf),
  route('GET', 'product/menu/{n}/pos-catalog', (request) => demoAnswerWith(request, { bundles: activeDeals(request) })),
];
