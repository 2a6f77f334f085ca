import type { GuideCompletionCheck } from '@brivel/records';

type Evidence = Omit<GuideCompletionCheck, 'checkId'>;

const SET_UP: Evidence = { acceptedStatuses: ['CONFIGURED', 'VERIFIED'], sources: ['SERVER'] };
const TESTED: Evidence = { acceptedStatuses: ['VERIFIED'], sources: ['DEVICE', 'OPERATOR'] };
const SEEN_BY_OPERATOR: Evidence = { acceptedStatuses: ['VERIFIED'], sources: ['OPERATOR'] };
const PROVEN_BY_DEVICE: Evidence = { acceptedStatuses: ['VERIFIED'], sources: ['DEVICE'] };

/** A check is met in the same way in every guide. */
const EVIDENCE = {
  'ai.configuration': SET_UP,
  'cannabis.operations-learning': SEEN_BY_OPERATOR,
  'catalog.availability': SET_UP,
  'compliance.checkout': SET_UP,
  'compliance.inventory': SET_UP,
  'compliance.production': SET_UP,
  'drawer.open': TESTED,
  'orders.defaults': SET_UP,
  'orders.state': SET_UP,
  'payments.available': SET_UP,
  'payments.provider': SET_UP,
  'printer.configuration': SET_UP,
  'printer.output': TESTED,
  'reader.assignment': SET_UP,
  'reader.connection': TESTED,
  'receipt.output': SEEN_BY_OPERATOR,
  'register.drawerRecord': SET_UP,
  'register.station': SET_UP,
  'restaurant.routeOutput': SEEN_BY_OPERATOR,
  'restaurant.routing': SET_UP,
  'scale.stable': TESTED,
  'scanner.read': TESTED,
  'store.profile': SET_UP,
  'sync.connectivity': SET_UP,
  'sync.queue': PROVEN_BY_DEVICE,
};

export function completedBy(...checkIds: (keyof typeof EVIDENCE)[]): GuideCompletionCheck[] {
  return checkIds.map((checkId) => ({ checkId, ...EVIDENCE[checkId] }));
}
