/*
 * Drives the label print service from its public methods down to the bytes that reach fake USB and
 * Star printers. Every test starts signed in, with an app service that answers the licence
 * settings; `startApp` then attaches a printer and builds a queue and a service of its own. Most
 * checks read the decoded jobs, so they cover layout, copies, duplicate handling and refusals
 * together. Template behaviour is swapped in through `templateParts`.
 */
import { failure, scriptAppService } from '@brivel/api/testing';
import { authStore, setActiveCashierSession, startLocalDemoSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { createFakePrinters, createFakeStarPrinters, testDevice } from '@brivel/device/testing';
import { cacheCannabisReceiptLicense, onCannabisReceiptLicenseRequested } from '@brivel/regulator';
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { saveStoredPrinters } from '../label-settings';
import { createPrintQueue } from '../queue/print-queue';
import { createWebShellScopes } from '../queue/web-shell-scope';
import { saveReceiptNetworkModel, saveTcpConfig } from '../settings';
import { printTemplateProvenance, type PrintTemplates } from '../templates';
import { createPrintTemplatePort } from '../templates/template-port';
import { LABEL_SNAPSHOT, sampleLogo, templateOf } from '../testing/sample-templates';
import { flower, jobOn, labelsIn, textsIn, ZEBRA } from '../testing/sample-labels';
import { buildCartLineLabelZpl } from './cart-line-label';
import { createLabelPrintService } from './label-print-service';
import type { RenderedLabel } from './rendered-label';

const SETTINGS = 'GET cannabis-settings/getAll/3';
/**
 * The spaces around the number are deliberate: labels are expected to show "R-77" without them.
 */
const LICENSED = { [SETTINGS]: [{ name: 'cannabisRetailLicenseNumber', value: ' R-77 ' }] };
const OK = { ok: true };
const JOB = jobOn('2x3', flower());
/**
 * Bound to the key "usb", the one `startApp` reports for its printer, so that a template test
 * passes the destination check.
 */
const TEMPLATE = templateOf({ ...LABEL_SNAPSHOT, transport: { targetKey: 'usb' } }, [sampleLogo()]);
const provenance = printTemplateProvenance(TEMPLATE);

/**
 * Saves a USB printer in the settings and attaches a fake one. The template port is the real one
 * except for the four methods replaced here, and `templateParts` comes last, so a test can
 * override any of them.
 */
async function startApp(templateParts: Partial<PrintTemplates> = {}) {
  const attached = createFakePrinters();
  testDevice.printers = attached;
  await saveStoredPrinters([{ brand: 'Zebra', connectionType: 'usb', usbPrinter: { vendorId: 1, productId: 2 } }]);
  const queue = createPrintQueue({ webShell: createWebShellScopes() });
  const templates: PrintTemplates = {
    ...createPrintTemplatePort(),
    getNativeLabelTemplateProfile: async () => ({
      profile: { protocol: 'zpl', dpi: 203, widthDots: 406, heightDots: 609, supportsRaster: true },
      targetKey: 'usb',
    }),
    renderTemplateLabel: () => ({ kind: 'zpl', zpl: '^XA approved ^XZ', provenance }),
    assertPrinterCompatible: () => {},
    verifyPrintAsset: () => {},
    ...templateParts,
  };
  // One string for each job the printer took, not for each label: two copies in one job are one
  // entry.
  const printed = () => attached.jobs.map(({ bytes }) => new TextDecoder().decode(bytes));
  return {
    attached,
    queue,
    printed,
    ...createLabelPrintService({ queue, templates }),
  };
}

/**
 * The same app with a template active, whatever printer it is asked about.
 */
const protectedApp = (parts: Partial<PrintTemplates> = {}) =>
  startApp({ resolveNativePrintTemplate: async () => TEMPLATE, ...parts });

async function useStarFallback() {
  const star = createFakeStarPrinters();
  testDevice.starPrinters = star;
  await Promise.all([saveStoredPrinters([]), saveReceiptNetworkModel('mC-Print3'), saveTcpConfig('10.0.0.9', 9100)]);
  return star;
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService(LICENSED);
});

test('a double tap prints once, the next customer’s label prints again, and a refusal is a failure', async () => {
  // Only `Date` is faked. Timers stay real, so the queue's own waiting still works.
  vi.useFakeTimers({ toFake: ['Date'] });
  const app = await startApp();
  const line = { name: 'Café', quantity: 2, addons: [{ name: 'Oat', quantity: 3 }] };
  const print = () => app.printCartLineLabel(line, 'cannabis', 'Shop', '2x1');
  // Quantity 2 gives one job of two labels. The second tap is answered as printed but adds no job,
  // so the four texts below are two labels and not two taps.
  expect([await print(), await print()]).toEqual([OK, OK]);
  expect(app.printed().map(textsIn)).toEqual([['Café', '- Oat x3', 'Café', '- Oat x3']]);
  expect(app.printed()[0]?.match(/\^XA\^CI28/g)).toHaveLength(2);

  // Five seconds on, the equal label counts as a new one and reaches the printer, which refuses
  // it.
  vi.advanceTimersByTime(5000);
  app.attached.accept = () => false;
  expect(await print()).toEqual({ ok: false, error: 'USB printer rejected the print job.' });
  app.attached.accept = () => true;
  // The clock hasn't moved since the refusal, so this shows that a failed print doesn't block its
  // own retry. The first job and this one make the two below.
  expect(await print()).toEqual(OK);
  expect(app.printed()).toHaveLength(2);
});

test('labels don’t push out the record of a receipt, which would then print again', async () => {
  const app = await startApp();
  // Counts how often the receipt is really run: a second run would mean that the queue had
  // forgotten its key.
  const runner = vi.fn(async () => ({ success: true, message: 'Printed' }));
  const payload = { kind: 'escpos', base64: '' } as const;
  const receipt = { idempotencyKey: 'receipt:41', printerId: 'front', payloadKind: payload.kind, payload };
  await app.queue.enqueueAndRun(receipt, runner);
  // Twelve labels of over 100,000 characters each. Every one has its own letter, so none is
  // dropped as a repeat of the one before.
  for (const letter of 'abcdefghijkl') await app.printRawZpl(`^XA${letter.repeat(100_000)}^XZ`);
  await app.queue.enqueueAndRun(receipt, runner);
  // Twelve labels printed, and the receipt ran once although it was queued before and after them.
  expect([app.printed().length, runner.mock.calls.length]).toEqual([12, 1]);
});

test('a cannabis line prints with the cashier’s choices, the licence and the tenant’s stock, as its preview showed', async () => {
  authStore.setState({ tenantSlug: 'wqnre4' });
  const app = await startApp();
  // A quantity of 0 still prints one label. The line's weight of 7 is there to lose to the
  // cashier's 3.5.
  const line = { name: 'Blue Dream', quantity: 0, productCannabis: { rldBarCode: 'R1', thcA: 1, weight: 7 } };
  expect(
    await app.printCartLineLabel(line, ' Cannabis', 'Shop', '2x3', { weight: ' 3.5 ', manufacturer: 'Mesa' }),
  ).toEqual(OK);
  const [zpl = ''] = app.printed();
  // The preview is built without a settings read and is given no licence, so the number is put in
  // the cache first. It is cleared afterwards to keep it from other tests.
  cacheCannabisReceiptLicense(3, 'R-77');
  onTestFinished(() => cacheCannabisReceiptLicense(3, null));
  const preview = buildCartLineLabelZpl(line, 'cannabis', 'Shop', '2x3', ZEBRA, null, {
    weight: '3.5',
    manufacturer: 'Mesa',
  });
  // The printed job ends in a line break that the preview lacks; apart from that the two must be
  // the same text.
  expect(preview).toBe(zpl.trimEnd());
  // The caller asked for 2x3, but this tenant's label comes out 812 dots wide and 508 long.
  expect(labelsIn(zpl)).toEqual([expect.stringContaining('^PW812\n^LL508')]);
  expect(textsIn(zpl).slice(0, 5)).toEqual([
    'Blue Dream',
    'Net Weight: 3.5g Lot: R1',
    'Manufacturer: Mesa Sold By: Shop',
    'License: R-77',
    expect.stringMatching(/^Harvest: \d\d\/.* Exp: \d\d\//),
  ]);
});

describe('the licence number', () => {
  // Two ways to be unreadable: the service refuses, or something that isn't settings answers in
  // its place.
  test.each([failure(403), 'Welcome to the guest network'])(
    'is remembered while it can’t be read, also after a restart, but only for its own business (%#)',
    async (answer) => {
      // This first print reads the number while the service still answers, which is what the later
      // ones rely on.
      await (await startApp()).printJob(JOB);
      scriptAppService({ [SETTINGS]: answer });
      resetCoreState();
      await signInForTest();
      const app = await startApp();
      expect(await app.printJob(JOB, 2)).toEqual(OK);
      expect(app.printed()).toEqual([expect.stringContaining('License: R-77')]);
      // Another tenant must not get R-77, so here the unreadable settings become an error.
      await signInForTest({ tenant: 'other' });
      expect(await app.printJob(JOB)).toEqual({
        ok: false,
        error: 'The store’s license number could not be read. Try again.',
      });
    },
  );

  // `test.each` spreads each inner array into arguments, so the two cases are `[]` and `null`.
  // Both count as read but without a number, unlike the unreadable answers above.
  test.each([[[]], [null]])('is asked for when the store has none, in a demo too (%j)', async (settings) => {
    const asked = vi.fn();
    onTestFinished(onCannabisReceiptLicenseRequested(asked));
    const app = await startApp();
    scriptAppService({ [SETTINGS]: settings });
    expect((await app.printJob(JOB)).error).toContain('Set the cannabis retail license');
    // Asked once, with the id of the signed-in store.
    expect(asked.mock.calls).toEqual([[3]]);

    startLocalDemoSession('cannabis');
    expect((await app.printJob(JOB)).ok).toBe(false);
    // A plain text label needs no licence, so the demo answers that it printed, yet nothing
    // reaches the printer.
    expect(await app.printPlainTextLabel('Hello')).toEqual(OK);
    expect(app.printed()).toEqual([]);
  });

  test('of one store never reaches another’s label', async () => {
    const app = await startApp();
    // The store changes to 4 while the request for store 3 is being answered. The number arrives
    // intact, and only the scope check after the read keeps it off the label.
    scriptAppService({ [SETTINGS]: () => authStore.setStoreId(4).then(() => LICENSED[SETTINGS]) });
    expect(await app.printJob(JOB)).toEqual({
      ok: false,
      error: 'The active store changed. Retry printing the label.',
    });
  });
});

test('without a label printer only a cannabis label goes to the Star receipt printer', async () => {
  const app = await startApp();
  const star = await useStarFallback();
  expect(await app.detectTransport()).toBe('none');
  // Months count from 0 in `Date`, so 4 is May and the label shows 05/15/2026.
  const stored = { barcodeId: 'B1', weight: '3.5', harvestDate: new Date(2026, 4, 15).getTime() };
  expect(await app.printJob(jobOn('2x3', flower('', { productCannabisModel: stored })))).toEqual(OK);
  expect(JSON.stringify(star.jobs)).toMatch(/Net Weight: 3\.5g.*R-77.*Harvest: 05\/15\/2026/);

  const none = { ok: false, error: 'No connected Zebra or GoDEX label printer in Settings.' };
  expect(await app.printPlainTextLabel('Hello')).toEqual(none);
  await saveReceiptNetworkModel('SP742');
  expect(await app.printJob(JOB)).toEqual(none);
  // A render target has no result to carry an error, so this one rejects.
  await expect(app.getRenderTarget(JOB)).rejects.toThrow('Configure a label printer or Star fallback.');
});

describe('under a template', () => {
  test('only what it renders prints, and the job carries its proof', async () => {
    const app = await protectedApp();
    expect((await app.printRawZpl('^XA^XZ')).error).toContain('This setup uses a protected template.');
    expect(await app.printJob(JOB, 2)).toEqual(OK);
    expect(await app.printTemplateTest(TEMPLATE, JOB)).toEqual(OK);
    // The job holds the rendered label twice, each with a line break; the test print holds it
    // once, without one. The raw ZPL is missing from both.
    expect(app.printed()).toEqual(['^XA approved ^XZ\n^XA approved ^XZ\n', '^XA approved ^XZ']);
    expect((await app.queue.getQueue()).map(({ payload }) => payload.template)).toEqual([provenance, provenance]);
  });

  test('a failed check never falls back to plain printing', async () => {
    // Jobs and raw ZPL fail while the template is resolved, the template test later, at its asset.
    // All three rejections must come out as results.
    const unverified = () => Promise.reject(new Error('Unverified.'));
    const app = await startApp({ resolveNativePrintTemplate: unverified, verifyPrintAsset: unverified });
    const results = [
      await app.printJob(JOB),
      await app.printRawZpl('^XA^XZ'),
      await app.printTemplateTest(TEMPLATE, JOB),
    ];
    expect(results.map(({ error }) => error)).toEqual(['Unverified.', 'Unverified.', 'Unverified.']);
    expect(app.printed()).toEqual([]);
  });
});

describe('a label that the hosted register laid out', () => {
  // Valid as it stands, leading space included. Each case below changes one thing and must meet
  // its own refusal.
  const zpl: RenderedLabel = { version: 1, targetKey: 'usb', zpl: ' ^XA^XZ' };
  const star = { operations: [{ type: 'cut' }] } as const;

  // Each row is the change, whether a template is active, and the error. `star` beside the ZPL is
  // refused for having both; with `zpl: null` it is well formed, but a label printer is attached.
  test.each<[Partial<RenderedLabel>, boolean, string]>([
    [{ star }, false, 'Invalid rendered label'],
    [{ version: 2 }, false, 'Invalid rendered label'],
    [{ targetKey: 'other' }, false, 'Printer destination changed. Retry printing.'],
    [{ provenance }, false, 'Protected label setup is not active.'],
    [{}, true, 'Protected label revision changed. Retry printing.'],
    [{ provenance: { ...provenance, checksum: 'old' } }, true, 'Protected label revision changed. Retry printing.'],
    [{ zpl: '~JR^XA^XZ' }, false, 'Invalid rendered ZPL or missing label printer'],
    [{ zpl: null, star }, false, 'Label printer changed. Retry printing.'],
  ])('is refused: %j', async (change, isProtected, error) => {
    const app = await (isProtected ? protectedApp() : startApp());
    expect(await app.printRenderedJob(JOB, { ...zpl, ...change }, 1)).toEqual({ ok: false, error });
    expect(app.printed()).toEqual([]);
  });

  test('is refused when the cashier changes during the checks', async () => {
    const app = await startApp({
      async resolveNativePrintTemplate() {
        // Resolving the template comes after the owner is noted, so the change falls between the
        // two owner checks.
        setActiveCashierSession({ cashierId: 99 });
        return null;
      },
    });
    expect((await app.printRenderedJob(JOB, zpl, 1)).error).toBe('Printing account or register changed.');
  });

  test('prints on the printer that it was aimed at', async () => {
    const app = await protectedApp();
    expect(await app.printRenderedJob(JOB, { ...zpl, provenance }, 2)).toEqual(OK);
    // Copies repeat the hosted page's text as it came, leading space included.
    expect(app.printed()).toEqual([' ^XA^XZ\n ^XA^XZ\n']);

    const plain = await startApp();
    const fallback = await useStarFallback();
    // Asked for after the fallback is set up, so the key names the Star; sending it back unchanged
    // lets the document print.
    const { targetKey } = await plain.getRenderTarget(JOB);
    expect(targetKey).toBe('["star","10.0.0.9",9100]');
    expect(await plain.printRenderedJob(JOB, { version: 1, targetKey, star }, 1)).toEqual(OK);
    expect(fallback.jobs).toMatchObject([{ host: '10.0.0.9' }]);
  });
});
