import { answerByRoutes, route, type Route } from '@brivel/demo';
import type { Business } from './business';
import type { VisitorRequest } from './front-door';
import { Refusal } from './refusal';

/** A service of its own at the same address: no token and no envelope. Every business that exists is approved. */
export function createTenantRegistry(businesses: readonly Business[]) {
  const approved = (status: string) => (_: VisitorRequest, name: string) => {
    const tenant = decodeURIComponent(name);
    if (!businesses.some((business) => business.tenant === tenant)) throw new Refusal(404, 'No such tenant was found.');
    return { status };
  };

  const routes: readonly Route<VisitorRequest>[] = [
    route('GET', 'tenant/approved-status/{text}', approved('APPROVED')),
    // The registry words a Stripe approval in lower case, unlike the account's own record.
    route('GET', 'tenant/stripe-approval-status/{text}', approved('approved')),
    route('POST', 'tenant/stripe-approval-request/{text}', approved('approved')),
  ];
  return (request: VisitorRequest): unknown => answerByRoutes(routes, request);
}
