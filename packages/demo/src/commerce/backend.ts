/*
 * Answers selling requests by joining the route tables of the catalog, orders, payments and
 * compliance into one list. The list is built once at load and holds no business data; the state
 * to work on comes in with each call.
 */
import { complianceRoutes } from '../compliance/compliance-routes';
import { answerByRoutes, routeRequest } from '../routes';
import { catalogRoutes } from './catalog/catalog-routes';
import { orderRoutes } from './orders/order-routes';
import { policyRoutes } from './payments/policy-routes';
import { providerRoutes } from './payments/provider-routes';
import type { LocalDemoState } from './state';

const routes = [...catalogRoutes, ...orderRoutes, ...providerRoutes, ...policyRoutes, ...complianceRoutes];

/** The backend of selling: catalog, orders, payments and cannabis compliance. */
export function handleLocalDemoCommerce(path: string, method: string, body: unknown, state: LocalDemoState): unknown {
  return answerByRoutes(routes, routeRequest(path, method, body, state));
}
