import { failure, heldReply, scriptAppService } from '@brivel/api/testing';
import { connectivityStore, setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { createFakeDocuments, testDevice } from '@brivel/device/testing';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { saveStoredPrinters } from '../label-settings';
import type { StoredPrinter } from '../labels';
import { createWebShellPrintQueueScope } from '../queue';
import { flower, jobOn, ZEBRA } from '../testing/sample-labels';
import { LABEL_SNAPSHOT, revisionOf, sampleLogo, templateOf } from '../testing/sample-templates';
import {
  assertNativeRawLabelAllowed,
  canManageNativePrintTemplates,
  completeNativeTemplateSelection,
  disableNativePrintTemplateRuntime,
  ensureNativePrintTemplateSignal,
  getNativeCachedPrintSetup,
  getNativeLabelTemplateProfile,
  getNativeReceiptTemplateProfile,
  prepareNativeTemplateActivation,
  resolveNativePrintTemplate,
  restoreNativeProtectedOriginal,
  syncNativeProtectedOriginal,
} from './index';
import { currentScope, writeSlot } from './print-cache';

const PRINTER: StoredPrinter = { ...ZEBRA, connectionType: 'ip', ipAddress: '10.0.0.9' };
const logo = sampleLogo();
const ORIGINAL = revisionOf(LABEL_SNAPSHOT, 'original');
const EDITED = revisionOf(
  { ...LABEL_SNAPSHOT, renderer: 'structured-v1', logo: { assetId: logo.id, x: 0, y: 0, width: 16, height: 8 } },
  'edited',
);
const SETUP = {
  ...templateOf(LABEL_SNAPSHOT).setup,
  storeId: 3,
  baseRevisionId: 'original',
  activeRevisionId: 'edited',
};
const LIST = 'GET printing/setups?storeId=3';
const RESTORE = 'POST printing/setups/setup-1/restore';
/** Fails as a lost connection does, without a status, but spares these tests the waits between retries. */
const NO_ANSWER = 'not a list';

const printsWith = async () => (await resolveNativePrintTemplate('LABEL', getNativeLabelTemplateProfile))?.revision.id;

beforeEach(resetCoreState);

async function startStation() {
  testDevice.documents = createFakeDocuments();
  await signInForTest();
  setActiveCashierSession({ stationId: 1, cashierId: 5, cashierRole: 'Store-Manager' });
  await saveStoredPrinters([PRINTER]);
  await device.storage.setItem('labelSize', '2.5x4');
  return scriptAppService({
    [LIST]: [SETUP],
    'GET printing/setups/setup-1/resolve': { setup: SETUP, revision: EDITED },
    'GET printing/setups/setup-1/revisions/original': ORIGINAL,
    'GET printing/setups/setup-1/revisions/edited': EDITED,
    [`GET printing/assets/${logo.id}`]: logo,
  });
}

test('an activated revision prints, also unconfirmed by the service, until that refuses or has none', async () => {
  const { script, sent } = await startStation();
  expect([await printsWith(), sent()]).toEqual([undefined, []]);

  await completeNativeTemplateSelection(SETUP);
  expect(await printsWith()).toBe('edited');
  await expect(assertNativeRawLabelAllowed()).rejects.toThrow('Send a bound label_job');
  script[LIST] = NO_ANSWER;
  expect(await printsWith()).toBe('edited');
  script[LIST] = failure(404, 'No such store');
  await expect(printsWith()).rejects.toMatchObject({ status: 404 });

  script[LIST] = null;
  expect(await printsWith()).toBeUndefined();
  script[LIST] = NO_ANSWER;
  expect(await printsWith()).toBeUndefined();
});

test('offline, a label doesn’t wait for the retries of the service', async () => {
  const { script } = await startStation();
  await completeNativeTemplateSelection(SETUP);
  script[LIST] = heldReply().reply;
  connectivityStore.setNetworkConnected(false);
  expect(await ensureNativePrintTemplateSignal('LABEL', 1, getNativeLabelTemplateProfile)).toBe(true);
  expect(await printsWith()).toBe('edited');
});

test('a template that cannot be trusted fails the print, and never falls back to plain printing', async () => {
  const { script } = await startStation();
  await completeNativeTemplateSelection(SETUP);
  await saveStoredPrinters([{ ...PRINTER, port: 9101 }]);
  await expect(printsWith()).rejects.toThrow('Printer destination changed; verify this setup');
  await expect(prepareNativeTemplateActivation(SETUP, 'edited')).rejects.toThrow('Connect the captured printer');

  const scope = currentScope('LABEL');
  if (!scope) throw new Error('Nobody is signed in.');
  script[LIST] = NO_ANSWER;
  await writeSlot(scope, `asset:${logo.id}`, { ...logo, pngBase64: 'abcd' });
  await expect(printsWith()).rejects.toThrow('Cached logo checksum mismatch');
  await writeSlot(scope, 'active', null);
  await expect(printsWith()).rejects.toThrow('Cannot verify protected printing selection');
  await disableNativePrintTemplateRuntime('LABEL');
  expect(await printsWith()).toBeUndefined();
});

test('a damaged logo that the original shares is downloaded again', async () => {
  const { script } = await startStation();
  const setup = { ...SETUP, baseRevisionId: 'edited' };
  script[LIST] = [setup];
  script['GET printing/setups/setup-1/resolve'] = { setup, revision: EDITED };
  await completeNativeTemplateSelection(setup);
  const scope = currentScope('LABEL');
  if (!scope) throw new Error('Nobody is signed in.');
  await writeSlot(scope, `asset:${logo.id}`, { ...logo, pngBase64: 'abcd' });
  expect(await printsWith()).toBe('edited');
});

test('a change of station during a print ends it', async () => {
  await startStation();
  expect(await ensureNativePrintTemplateSignal('LABEL', 1, getNativeLabelTemplateProfile)).toBe(true);
  function moveOn() {
    setActiveCashierSession({ stationId: 2 });
    return getNativeLabelTemplateProfile();
  }
  await expect(resolveNativePrintTemplate('LABEL', moveOn)).rejects.toThrow('Printing session changed');
});

test('the hosted page prints by the station that it names, else by the device’s, and the device’s register by its own', async () => {
  await startStation();
  const session = { tenantSlug: 'acme', token: 'test-token', profileId: 12, selectedStoreId: 3 };
  const page = createWebShellPrintQueueScope();
  onTestFinished(page.dispose);
  page.setActive(true);
  page.updateSession({ ...session, stationId: 1 });
  // A sign-in forgets the device's station, and its register may be opened at another one later.
  setActiveCashierSession({ stationId: null });
  expect(await ensureNativePrintTemplateSignal('LABEL', 1, getNativeLabelTemplateProfile)).toBe(true);
  setActiveCashierSession({ stationId: 2 });
  expect(await printsWith()).toBe('edited');
  await expect(assertNativeRawLabelAllowed()).rejects.toThrow('Send a bound label_job');

  page.updateSession({ ...session, stationId: null });
  expect(await printsWith()).toBeUndefined();
  setActiveCashierSession({ stationId: 1 });
  expect(await printsWith()).toBe('edited');
  page.updateSession({ ...session, stationId: 2 });
  expect(await printsWith()).toBeUndefined();
  page.setActive(false);
  expect(await printsWith()).toBe('edited');
});

test('an original restored on the device wins until the service has it, even if that reply was lost', async () => {
  const { script } = await startStation();
  await expect(restoreNativeProtectedOriginal('LABEL', SETUP.id)).rejects.toThrow(
    'must download the verified original',
  );
  await completeNativeTemplateSelection(SETUP);
  await restoreNativeProtectedOriginal('LABEL', SETUP.id);
  expect(await printsWith()).toBe('original');

  script[RESTORE] = failure(409, 'Version conflict');
  await expect(syncNativeProtectedOriginal('LABEL')).rejects.toMatchObject({ status: 409 });
  expect(await getNativeCachedPrintSetup('LABEL')).toMatchObject({ pendingSync: true });

  const restored = { ...SETUP, activeRevisionId: 'original', version: 2 };
  script[LIST] = [restored];
  await syncNativeProtectedOriginal('LABEL');
  expect(await getNativeCachedPrintSetup('LABEL')).toEqual({ setup: restored, pendingSync: false });
});

test('only the person at the register counts as a manager, from the start of a restore to its end', async () => {
  expect(canManageNativePrintTemplates('OWNER', { cashierId: 5, cashierRole: null })).toBe(false);
  expect(canManageNativePrintTemplates('OWNER', { cashierId: null, cashierRole: null })).toBe(true);

  await startStation();
  await completeNativeTemplateSelection(SETUP);
  const restore = restoreNativeProtectedOriginal('LABEL', SETUP.id);
  setActiveCashierSession({ cashierRole: 'OWNER' });
  await expect(restore).rejects.toThrow('An active manager, owner, or admin');
  expect(await printsWith()).toBe('edited');
});

test.each<[StoredPrinter, string]>([
  [{ ipAddress: ' Printer.LAN ' }, '["tcp","printer.lan",9100]'],
  [{ connectionType: 'usb', vendorId: 9, productId: '2', usbPrinter: { vendorId: '1' } }, '["usb",1,2]'],
  [{ connectionType: 'bluetooth', serialNumber: 'AB:CD' }, '["bluetooth","ab:cd"]'],
  [{ apiKey: 'secret', tenant: 'Shop', serialNumber: ['B', 'A'] }, '["zebra-cloud","shop",["A","B"]]'],
])('the label printer %j is known as %s', async (printer, targetKey) => {
  expect(await getNativeLabelTemplateProfile(jobOn('2.5 x 4', flower()), printer)).toEqual({
    profile: LABEL_SNAPSHOT.profile,
    targetKey,
  });
});

test('a receipt printer is described in the order that captured setups were hashed in', async () => {
  await expect(getNativeReceiptTemplateProfile()).rejects.toThrow('Select a receipt printer');
  const { profile, ...way } = await getNativeReceiptTemplateProfile({
    host: 'Star',
    port: 9100,
    rawProtocol: 'starline',
  });
  expect(way).toEqual({ targetKey: '["tcp","star",9100]', starSdk: true });
  expect(JSON.stringify(profile)).toMatch(
    /^{"protocol":"starline","dpi":203,"widthDots":576,"heightDots":8000,"paperWidthMm":80,"paperWidthChars":\d+,"supportsRaster":false}$/,
  );
});
