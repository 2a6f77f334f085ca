/*
 * Checks how stock profiles are parsed and how tenant rules change a profile or a job. The tenant
 * tables compare complete results, so they also show which of the given fields survive a rule.
 */
import { testDevice } from '@brivel/device/testing';
import { expect, test } from 'vitest';
import { flower, jobOn } from '../../testing/sample-labels';
import type { LabelJob } from '../label.types';
import { DEFAULT_LABEL_STOCK_PROFILE as DEFAULT, parseLabelStockProfile } from './stock-profile';
import { applyTenantCannabisLabelDefaults, isCorbelleTenant, labelStockProfileForTenant } from './tenant-rules';

const ELK = { ...DEFAULT, enabled: true, branding: 'elk-tarn' };
const ELM = { ...DEFAULT, enabled: true, branding: 'corbelle-elm-cove' };

// Values that are nearly right, such as 'true' or '300', must not be converted. The strict
// comparison also fails on a key that holds undefined, so it proves that absent fields are left
// out.
test.each([
  '{broken',
  'null',
  [],
  {
    enabled: 'true',
    clearanceInches: '1.25',
    corner: 'TOP-LEFT',
    printerDpi: '300',
    universalSymbol: 'top-left',
    other: 1,
  },
])('%j is the default profile', (value) => expect(parseLabelStockProfile(value)).toStrictEqual(DEFAULT));

test('a profile is stored with its fields in one order', () => {
  const text =
    '{"orientation":"portrait","enabled":true,"corner":"top-left","clearanceInches":0.5,"branding":"elk-tarn","universalSymbol":"off","printerDpi":300}';
  // Feeds the fields in reverse. Only the comparison as text notices their order.
  const backwards = Object.fromEntries(Object.entries(parseLabelStockProfile(text)).reverse());
  expect(JSON.stringify(parseLabelStockProfile(backwards))).toBe(text);
});

/**
 * Orientation and corner are both set, so a case shows whether a rule keeps one, both or neither.
 */
const own = parseLabelStockProfile({ orientation: 'portrait', corner: 'bottom-left' });

// The landscape name matches despite spaces, capitals and suffix, but 'quillmar_brivel' does not,
// since that list is compared with the suffix kept. 'ravozedodudav' gains only the branding.
test.each([
  [' RCV93bmtle_brivel ', { ...own, orientation: 'landscape' }],
  ['hzs8qwe2u5_brivel', { ...ELK, orientation: 'portrait' }],
  ['wqnre4', { ...ELM, orientation: 'portrait' }],
  ['ravozedodudav', { ...own, branding: 'corbelle-elm-cove' }],
  ['quillmar_brivel', own],
  ['', own],
])('the profile of the tenant %j', (tenant, profile) =>
  expect(labelStockProfileForTenant(own, tenant)).toEqual(profile),
);

test('a build can name logins that stand in for a tenant', () => {
  // The comma at the end leaves an empty entry, which must not match the null tenant.
  testDevice.buildConfig.CORBELLE_LABEL_LOGINS = 'a@shop.test, B@shop.test,';
  expect(['b@shop.test', 'c@shop.test', null].map(isCorbelleTenant)).toEqual([true, false, false]);
});

const barcode = flower('1', { labelPrintType: 'barcode' });

// The third item is laid over the job, so {} means unchanged. `toEqual` treats undefined as
// absent, so `stockProfile: undefined` expects the profile to be gone.
test.each<[string, LabelJob, object]>([
  [
    'brightresinhub',
    { labelSize: '2x3', content: flower() },
    { mediaLayout: 'legacy-landscape-2x3', stockProfile: { ...DEFAULT, orientation: 'landscape' } },
  ],
  ['brightresinhub', jobOn('2x3', { businessType: 'restaurant' }), {}],
  ['quillmar', jobOn('2.5 x 4', flower(), own), { stockProfile: { ...ELK, orientation: 'portrait' } }],
  ['quillmar', jobOn('2x3', flower()), {}],
  [
    'wqnre4',
    jobOn('2x3', flower()),
    { labelSize: '2.5x4', content: { ...flower(), labelSize: '2.5x4' }, stockProfile: ELM },
  ],
  [
    'wqnre4',
    jobOn('2.25x4', barcode),
    { labelSize: '2.5x4', content: { ...barcode, labelSize: '2.5x4' }, stockProfile: ELM },
  ],
  ['wqnre4', jobOn('2x3', barcode), {}],
  ['wqnre4', jobOn('2x1', flower(), { enabled: true }), { stockProfile: undefined }],
  ['wqnre4', jobOn('2x1', flower(), own), { stockProfile: { ...DEFAULT, orientation: 'portrait' } }],
  ['ravozedodudav', jobOn('2x3', flower()), {}],
])('a job of %s, case %#', (tenant, job, changes) =>
  expect(applyTenantCannabisLabelDefaults(job, tenant)).toEqual({ ...job, ...changes }),
);
