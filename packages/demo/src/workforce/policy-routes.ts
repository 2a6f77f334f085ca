/*
 * Reads and changes the store's single records: feature switch, labor target, break policy,
 * settings, pay policy and opening hours. Except for the hours, which are replaced whole, a write
 * first compares the version the caller saw with the stored one, then checks the values where
 * there are checks, and last merges them in under a new version.
 */
import { textOf } from '@brivel/core/values';
import { route } from '../routes';
import { type WorkforceRequest, type WorkforceRoute } from './request';
import { prior, revise, reviseIfCurrent } from './versions';

/**
 * A new store has `modifiedAt` null, and `prior` treats null and missing alike, so the first write
 * may leave the expected value out.
 */
function switchFeature({ store, body }: WorkforceRequest) {
  prior(store.feature.modifiedAt, body.expectedModifiedAt);
  if (typeof body.enabled !== 'boolean') throw new Error('Choose on or off.');
  return revise(store.feature, 'modifiedAt', { enabled: body.enabled });
}

function saveLaborTarget({ store, body }: WorkforceRequest) {
  prior(store.target.modifiedAt, body.expectedModifiedAt);
  const targetPercent = Number(body.targetPercent);
  // The negated form also refuses NaN, for which both comparisons are false. The pattern tests the
  // text as sent: 12.5 passes, 12.345 fails, and "1e1" fails although it converts to 10.
  if (!(targetPercent > 0 && targetPercent <= 100 && /^\d+(\.\d{1,2})?$/.test(textOf(body.targetPercent)))) {
    throw new Error('Enter a target above 0 and up to 100 with at most two decimals.');
  }
  return revise(store.target, 'modifiedAt', { targetPercent });
}

function saveBreakPolicy({ store, body }: WorkforceRequest) {
  prior(store.breakPolicy.modifiedAt, body.modifiedAt);
  const minutes = Number(body.defaultDurationMinutes);
  if (!Number.isInteger(minutes) || minutes < 10 || minutes > 240) {
    throw new Error('Break length must be 10–240 minutes.');
  }
  // The whole body is stored, so the duration may remain text such as "30"; `startBreak` converts
  // it again when it reads it.
  return revise(store.breakPolicy, 'modifiedAt', body);
}

/** The store's own rules. Overtime, alerts and pay periods are kept, but nothing in the demo applies them. */
export const policyRoutes: readonly WorkforceRoute[] = [
  route('PUT', 'feature', switchFeature),
  route('ANY', 'feature', ({ store }) => store.feature),
  route('PUT', 'labor-target', saveLaborTarget),
  route('ANY', 'labor-target', ({ store }) => store.target),
  route('PUT', 'break-policy', saveBreakPolicy),
  route('ANY', 'break-policy', ({ store }) => store.breakPolicy),
  route('PUT', 'settings', ({ store, body }) => reviseIfCurrent(store.settings, 'modifiedAt', body)),
  route('ANY', 'settings', ({ store }) => store.settings),
  route('PUT', 'payroll/policy', ({ store, body }) => reviseIfCurrent(store.payPolicy, 'revision', body)),
  route('ANY', 'payroll/policy', ({ store }) => store.payPolicy),
  route('PUT', 'operating-hours', ({ store, sent }) => (store.operatingHours = sent)),
  route('ANY', 'operating-hours', ({ store }) => store.operatingHours),
];
