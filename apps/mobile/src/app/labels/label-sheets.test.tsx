import { heldReply, scriptAppService } from '@brivel/api/testing';
import { authStore } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { createFakePrinters, testDevice } from '@brivel/device/testing';
import {
  DEFAULT_LABEL_STOCK_PROFILE,
  labelPrintService,
  loadLabelSize,
  saveStoredPrinters,
  type CartLabelLine,
} from '@brivel/printing';
import { toastMessage } from '@brivel/ui';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createAllLabelsFlow } from './all-labels/all-labels-flow';
import { planLabels } from './all-labels/label-run';
import { createLineLabelFlow, type LineLabelInputs } from './line-label/line-label-flow';

const RECORD = { barcodeId: '12345678', weight: '3.5', manufacturer: 'Mesa' };
const lineOf = (id: number, fields?: Partial<CartLabelLine>): CartLabelLine => ({
  id,
  name: `Item ${id}`,
  qty: 1,
  ...fields,
});

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService();
  await device.storage.setItem('labelSize', '2.5x4');
});

function openLineLabel(given: Partial<LineLabelInputs> = {}) {
  const onPrint = vi.fn(async () => {});
  const inputs: LineLabelInputs = {
    visible: true,
    initialCopies: 1,
    previewKind: 'normal',
    cannabisModel: RECORD,
    buildPreviewZpl: () => null,
    onCancel: vi.fn(),
    onPrint,
    ...given,
  };
  const flow = createLineLabelFlow(inputs);
  flow.follow(inputs);
  return { flow, inputs, onPrint };
}

function openAllLabels(lines: CartLabelLine[]) {
  const onClose = vi.fn();
  const print = vi.spyOn(labelPrintService, 'printCartLineLabel').mockResolvedValue({ ok: true });
  const flow = createAllLabelsFlow({ lines, businessType: 'cannabis', restaurantName: 'Shop', onClose });
  onTestFinished(flow.start());
  return { flow, onClose, print };
}

test("a print before the settings are in uses the store's size and stock, and a second press does nothing", async () => {
  authStore.setState({ tenantSlug: 'shop' });
  const stock = { ...DEFAULT_LABEL_STOCK_PROFILE, enabled: true };
  scriptAppService({ 'GET configuration/getByParameter/labelStockProfile': { id: 1, value: JSON.stringify(stock) } });
  const line = openLineLabel();
  const all = openAllLabels([lineOf(1)]);
  await Promise.all([line.flow.submit(), line.flow.submit(), all.flow.print(), all.flow.print()]);
  expect(line.onPrint).toHaveBeenCalledExactlyOnceWith(1, '2.5x4', expect.objectContaining({ weight: '3.5' }), stock);
  expect(all.print.mock.calls.map(([, , , size, , profile]) => [size, profile])).toEqual([['2.5x4', stock]]);
  expect(all.onClose).toHaveBeenCalledOnce();
  expect(await loadLabelSize()).toBe('2.5x4');
});

test('a size that was chosen while the settings were on their way is the one that prints', async () => {
  const { flow, onPrint } = openLineLabel();
  flow.chooseSize('2x1');
  await vi.waitFor(() => expect(flow.getState().isReady).toBe(true));
  await flow.submit();
  expect(onPrint).toHaveBeenCalledWith(1, '2x1', expect.anything(), expect.anything());
});

test('the stock’s own orientation, chosen again, leaves the profile that a template was approved for', async () => {
  const { flow, onPrint } = openLineLabel();
  await vi.waitFor(() => expect(flow.getState().isReady).toBe(true));
  flow.chooseOrientation('portrait');
  flow.chooseOrientation('landscape');
  await flow.submit();
  expect(onPrint).toHaveBeenCalledWith(1, '2.5x4', expect.anything(), DEFAULT_LABEL_STOCK_PROFILE);
});

test('a refreshed record leaves what was typed, and one with another weight starts the form anew', () => {
  const { flow, inputs } = openLineLabel();
  flow.edit({ copies: '10' });
  flow.follow({ ...inputs, cannabisModel: { ...RECORD, thc: 20 } });
  expect(flow.getState().copies).toBe('10');
  flow.follow({ ...inputs, cannabisModel: { ...RECORD, weight: '7' } });
  expect(flow.getState()).toMatchObject({ copies: '1', weight: '7' });
});

test.each([
  [{ copies: '1.5', weight: '' }, 'Enter a whole number of labels greater than 0.'],
  [{ weight: '0', manufacturer: '' }, 'Enter a positive weight in grams.'],
  [{ manufacturer: ' ' }, 'Enter a manufacturer before printing.'],
])('%j prints nothing', async (typed, error) => {
  const { flow, onPrint } = openLineLabel();
  flow.edit(typed);
  await flow.submit();
  expect(flow.getState().error).toBe(error);
  expect(onPrint).not.toHaveBeenCalled();
});

test('only the chosen sticker is drawn, and a slow picture never replaces a newer one', async () => {
  testDevice.buildConfig.LABEL_PREVIEW_URL = 'https://previews.test';
  await device.storage.setItem('labelSize', '2x1');
  const slow = heldReply();
  const sent: unknown[] = [];
  const { fetch } = testDevice;
  testDevice.fetch = async (address, init) => {
    if (typeof address !== 'string' || !address.startsWith('https://previews.test')) return fetch(address, init);
    return sent.push(init?.body) === 1 ? slow.reply().then(() => new Response('old')) : new Response('new');
  };
  const { flow } = openLineLabel({ buildPreviewZpl: () => '^XA1^XZ\n^XA2^XZ\n^XA3^XZ' });
  await vi.waitFor(() => expect(sent).toHaveLength(1));

  flow.edit({ copies: '2' });
  flow.chooseSticker(2);
  await vi.waitFor(() => expect(flow.getState().preview.status).toBe('drawn'));
  await slow.release();
  expect(sent).toEqual(['^XA1^XZ', '^XA3^XZ']);
  expect(flow.getState().preview).toMatchObject({ uri: `data:image/png;base64,${btoa('new')}` });
});

test('a run stops at the first failure, and once labels are out it cannot be repeated', async () => {
  const { flow, print, onClose } = openAllLabels([
    lineOf(1, { qty: 1.5 }),
    lineOf(2, { productCannabisModel: { ...RECORD, weight: '' } }),
    lineOf(3),
  ]);
  flow.chooseGrouping('individual');
  await flow.print();
  expect(flow.getState().error).toMatch(/^0 of 4 labels sent\. Item 2: enter a positive weight in grams\./);

  flow.override(1, { weight: '1', manufacturer: 'Mesa' });
  print.mockResolvedValueOnce({ ok: true }).mockResolvedValueOnce({ ok: false, error: 'Out of paper.' });
  await flow.print();
  await flow.print();
  expect(flow.getState().error).toBe('2 of 4 labels sent. Out of paper. Check the printer before printing again.');
  expect(print).toHaveBeenCalledTimes(2);
  expect(onClose).not.toHaveBeenCalled();
});

test('a run ends with the sign-in that began it', async () => {
  const { flow, print } = openAllLabels([lineOf(1), lineOf(2)]);
  print.mockImplementationOnce(() => signInForTest({ tenant: 'other' }).then(() => ({ ok: true })));
  await flow.print();
  expect(print).toHaveBeenCalledOnce();
  expect(flow.getState().error).toMatch(/^1 of 2 labels sent. The account or register changed./);
});

test.each(['product', 'individual'] as const)('each weighed bag gets one label with its own weight: %s', (grouping) => {
  const sage = { name: 'Sage', productId: 7, productCannabisModel: { ...RECORD, rldSaleUnit: 'g' } };
  const { flow } = openAllLabels([1.5, 3.52].map((qty, id) => lineOf(id, { ...sage, qty })));
  flow.chooseGrouping(grouping);
  expect(planLabels(flow.getState())).toMatchObject([
    { job: { quantity: 1 }, settings: { weight: '1.5' } },
    { job: { quantity: 1 }, settings: { weight: '3.52' } },
  ]);
});

test('a weighed line’s own label has the weight of its bag, whatever was saved for the product', () => {
  expect(openLineLabel({ bagWeight: '3.52' }).flow.getState().weight).toBe('3.52');
});

test('two lines that give equal labels get one each', async () => {
  const attached = createFakePrinters();
  testDevice.printers = attached;
  await saveStoredPrinters([{ brand: 'Zebra', connectionType: 'usb', usbPrinter: { vendorId: 1, productId: 2 } }]);
  const { flow, print, onClose } = openAllLabels([1, 2].map((id) => lineOf(id, { name: 'Custom item' })));
  print.mockRestore();
  await flow.print();
  expect(onClose).toHaveBeenCalledOnce();
  expect(attached.jobs).toHaveLength(2);
});

test('only a print that went out is confirmed, with its number of labels', async () => {
  const toast = vi.spyOn(toastMessage, 'successToast');
  const line = openLineLabel();
  line.onPrint.mockRejectedValueOnce(new Error('Out of paper.'));
  await line.flow.submit();
  expect(toast).not.toHaveBeenCalled();
  await line.flow.submit();
  await openAllLabels([lineOf(1), lineOf(2)]).flow.print();
  expect(toast.mock.calls).toEqual([['1 label sent to the printer.'], ['2 labels sent to the printer.']]);
});
