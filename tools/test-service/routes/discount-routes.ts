import { randomUUID } from 'node:crypto';
import { isAdminRole } from '@brivel/core/rules';
import { route } from '@brivel/demo';
import { addFixture } from '../business';
import { demoAnswerWith, type StaffRequest, type StaffRoute } from '../demo-bridge';
import { findMember } from './staff-routes';

function holderOfPin({ business }: StaffRequest, id: unknown, pin: unknown) {
  const member = findMember(business, id);
  if (!member?.pin || member.pin !== pin) throw new Error('This PIN is not right.');
  return member;
}

/** Whoever is no owner or manager needs one's approval, for any amount. */
function quote(request: StaffRequest) {
  const { role } = holderOfPin(request, request.body.cashierId, request.body.cashierPin);
  // The demo's fingerprint is the request itself, which holds the PIN.
  return demoAnswerWith(request, { requiresManagerOverride: !isAdminRole(role), discountFingerprint: randomUUID() });
}

function approve(request: StaffRequest, overrideId: string) {
  const { business, body } = request;
  const override = business.managerOverrides.find(({ id }) => id === Number(overrideId));
  if (!override) throw new Error('Nobody has asked for this approval.');
  const manager = holderOfPin(request, body.managerId, body.pin);
  if (!isAdminRole(manager.role)) throw new Error('An owner or manager must approve this.');
  return Object.assign(override, { managerId: manager.id, approvalToken: randomUUID() });
}

/** The demo grants every discount, and asks nobody. */
export const discountRoutes: readonly StaffRoute[] = [
  route('POST', 'pos/discounts/quote', quote),
  route('POST', 'manager-override', ({ business, body }) => addFixture(business.managerOverrides, body)),
  route('POST', 'manager-override/{n}/approve', approve),
];
