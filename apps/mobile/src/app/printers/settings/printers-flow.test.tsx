/*
 * Runs the printer settings flow against fake printers and a test device, covering receipt
 * printing, roles, failing storage, the picker and label printing. Tests that need saved printers
 * store them before openPage, because its load fills the form from storage. The handlers are then
 * called as the page would call them. Results are judged by what was stored, the jobs that reached
 * the fake printers, the dialogs shown and the flow's state.
 */
import { heldReply, scriptAppService, settle, shown } from '@brivel/api/testing';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device, USB_CHANGE_EVENT } from '@brivel/device';
import { createFakePrinters, testDevice } from '@brivel/device/testing';
import {
  loadLabelSize,
  loadRoledPrinters,
  loadSinglePrinterSettings,
  loadStoredPrinters,
  type PrinterRole,
  savePrinterUsbConfig,
  saveRoledPrinters,
  saveStoredPrinters,
  saveTcpConfig,
} from '@brivel/printing';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { standingCheckOf } from './connection-check';
import { createPrintersFlow, type PrintersFlow } from './printers-flow';

/**
 * The product name is part of what a picker choice carries. The receipt settings store just the
 * two ids, while a label printer keeps the name.
 */
const USB = { vendorId: 1208, productId: 514, productName: 'Till printer' };
const ZEBRA = { brand: 'Zebra', connectionType: 'ip', ip: '10.0.0.5', apiKey: 'saved-key', serialNumber: ['A1', 'B2'] };
/**
 * Before any dialog has appeared both entries are undefined, so a comparison fails with a readable
 * difference instead of throwing.
 */
const lastDialog = () => [testDevice.dialogs.at(-1)?.title, testDevice.dialogs.at(-1)?.message];

/**
 * The fake printers are put in place before the flow is created and loaded. They are returned as
 * well, so a test can read the jobs sent or make the printer refuse them.
 */
async function openPage() {
  const printers = createFakePrinters();
  testDevice.printers = printers;
  const flow = await shown(createPrintersFlow());
  await flow.load();
  return { flow, printers };
}

// The sign-in comes after the reset, so a test starts with a signed-in user and nothing carried
// over in the core state.
beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService();
});

describe('the receipt printer', () => {
  test('is stored only by its button, and a blank field removes what was saved', async () => {
    await saveTcpConfig('10.0.0.9', 9200);
    await savePrinterUsbConfig(USB);
    const { flow } = await openPage();
    // The spaces around the address and the blank product id are deliberate: the save has to trim
    // the first and treat the second as no USB printer at all.
    flow.editReceipt({ model: 'SP742', ip: ' 10.0.0.7 ', usbProduct: '' });
    // Typing alone has changed nothing in storage: the old host and protocol are still there.
    expect(await loadSinglePrinterSettings()).toMatchObject({ tcp: { host: '10.0.0.9' }, rawProtocol: 'escpos' });

    await flow.handleSaveReceiptSettings();
    // Port 9200 survives because the edit did not name a port. The vendor id alone is not enough
    // for a USB printer, so usb becomes null, and the SP742 model moves the protocol from escpos
    // to starline.
    expect(await loadSinglePrinterSettings()).toMatchObject({
      tcp: { host: '10.0.0.7', port: 9200 },
      usb: null,
      receiptNetworkModel: 'SP742',
      rawProtocol: 'starline',
    });
    expect(lastDialog()).toEqual(['Saved', 'Receipt printer preferences updated.']);
  });

  test('keeps what was typed after a return to the page, though the load of the earlier visit ends late', async () => {
    await saveTcpConfig('10.0.0.9', 9100);
    const late = heldReply();
    const { flow } = await openPage();
    // Holds back one read only, the first that the next load makes. The load after it reads
    // normally and finishes first.
    vi.spyOn(device.storage, 'getItem').mockImplementationOnce(() => late.reply().then(() => null));
    const leftWaiting = flow.load();
    await flow.load();
    flow.editReceipt({ ip: '10.0.0.7' });
    await late.release();
    await leftWaiting;
    expect(flow.getState()).toMatchObject({ loading: false, receipt: { ip: '10.0.0.7' } });
  });

  test('is checked and test-printed as typed, while the drawer opens as saved', async () => {
    await savePrinterUsbConfig(USB);
    const { flow, printers } = await openPage();
    flow.editReceipt({ usbVendor: '7', usbProduct: '8' });
    await flow.probeCurrentPrinter('receipt');
    await flow.handleTestReceiptPrint();
    await flow.handleTestCashDrawer();
    // The check and the test print go to the typed ids 7 and 8, while the drawer goes to the saved
    // 1208 and 514.
    expect(printers.jobs.map(({ printer }) => printer)).toEqual(['usb:7:8', 'usb:7:8', 'usb:1208:514']);
    expect(new TextDecoder().decode(printers.jobs[1]?.bytes)).toContain('Receipt test');
    // Three actions leave two dialogs, as the connection check shows its result on the page and
    // not in a dialog.
    expect(testDevice.dialogs.map(({ title }) => title)).toEqual(['Sent', 'Sent']);
  });

  test('counts as checked only while the fields name the printer that was reached', async () => {
    const { flow } = await openPage();
    const isReached = () => standingCheckOf(flow.getState(), 'receipt')?.ok;
    flow.editReceipt({ usbVendor: '7', usbProduct: '8' });
    // Not awaited yet, so that the product id can change from 8 to 9 while the check of printer
    // 7:8 is under way.
    const checking = flow.probeCurrentPrinter('receipt');
    flow.editReceipt({ usbProduct: '9' });
    await checking;
    // The answer belongs to 7:8 but the fields now say 7:9, so no result stands.
    expect(isReached()).toBeUndefined();
    // Going back to 8 makes the earlier result count again. The change to autoPrint does not
    // disturb it, as that field does not name a printer.
    flow.editReceipt({ usbProduct: '8', autoPrint: true });
    expect(isReached()).toBe(true);
  });

  test('tells after a test print what to check, or that sales don’t use it yet', async () => {
    const { flow, printers } = await openPage();
    const testPrint = async () => {
      await flow.handleTestReceiptPrint();
      return lastDialog().join(': ');
    };
    // No printer has been entered at this point, so the message has to say that nothing was sent
    // and where to enter one.
    expect(await testPrint()).toMatch(/^Failed: Nothing was sent\. In Settings → Printers, enter/);
    flow.editReceipt({ usbVendor: '7', usbProduct: '8' });
    printers.accept = () => false;
    // The "s" flag lets the dot match line breaks, since the printer's own reason follows the
    // advice after an empty line.
    expect(await testPrint()).toMatch(/^Failed: Brivel couldn’t confirm.+\n\nUSB printer rejected the print job\.$/s);
    printers.accept = () => true;
    expect(await testPrint()).toMatch(/^Sent: Receipt printed\. Tap “Save receipt settings”/);
    await flow.handleSaveReceiptSettings();
    // Once the settings are saved, the same print no longer asks for "Save receipt settings".
    expect(await testPrint()).toBe('Sent: Receipt printed.');
  });

  test('is imported once, with the saved protocol, and loses the drawer in the kitchen', async () => {
    const { flow } = await openPage();
    await flow.handleImportCurrentPrinters();
    // With blank fields the import has no printer to take over, and it says so.
    expect(lastDialog()[0]).toBe('Nothing to import');

    flow.editReceipt({ ip: '10.0.0.7', model: 'SP742', drawerOnCash: true });
    await flow.handleImportCurrentPrinters();
    // The second import finds the first one's printer by its id, which is made of the kind, host
    // and port, and adds no duplicate.
    await flow.handleImportCurrentPrinters();
    const id = 'tcp:10.0.0.7:9100';
    // The SP742 model was typed but not saved, so the imported printer takes the saved escpos and
    // not the starline that goes with the model.
    expect(await loadRoledPrinters()).toMatchObject([{ id, role: 'both', rawProtocol: 'escpos', openDrawer: true }]);
    expect(lastDialog()).toEqual(['Imported', 'Those printers are already in the list.']);

    // A kitchen printer gives up the drawer, and the return to receipts does not bring it back.
    await flow.handleSetRoledRole(id, 'kitchen');
    await flow.handleSetRoledRole(id, 'receipt');
    expect(await loadRoledPrinters()).toMatchObject([{ role: 'receipt', openDrawer: false }]);
  });
});

test.each([
  ['an address that was corrected', 'Yes, its new address', '10.0.0.8'],
  ['not another printer’s', 'No, another printer', '10.0.0.7'],
])('the printer with a role follows %s', async (_, answer, host) => {
  const { flow } = await openPage();
  flow.editReceipt({ ip: '10.0.0.7' });
  await flow.handleSaveReceiptSettings();
  await flow.handleImportCurrentPrinters();
  flow.editReceipt({ ip: '10.0.0.8' });
  // Left pending on purpose: the save asks whether the printer has moved and waits for the answer.
  // Settling lets the dialog appear before its button is pressed.
  const saving = flow.handleSaveReceiptSettings();
  await settle();
  testDevice.dialogs.at(-1)?.press(answer);
  await saving;
  expect(await loadRoledPrinters()).toMatchObject([{ id: `tcp:${host}:9100`, transport: { host } }]);
  // The page's list has to match storage after either answer.
  expect(flow.getState().roledPrinters).toEqual(await loadRoledPrinters());
});

// The columns are the role of the imported printer, the role of the one already stored, the
// protocol expected after the save and an optional Bluetooth address. That address makes the
// fields name a second printer beside the network one, and in that case the imported printer keeps
// escpos.
test.each<[string, PrinterRole, PrinterRole, string, string?]>([
  ['takes on the language that is saved after its import', 'both', 'kitchen', 'starline'],
  ['takes on the saved language beside another receipt printer', 'both', 'receipt', 'starline'],
  ['takes on the saved language in the kitchen, while another takes the receipts', 'kitchen', 'both', 'starline'],
  ['keeps its own where another takes receipts and the fields name several', 'both', 'receipt', 'escpos', '00:11:62'],
])('the printer with a role %s', async (_, role, otherRole, language, bluetooth = '') => {
  const other = {
    id: 'usb:1208:514',
    label: 'Other',
    transport: { kind: 'usb', ...USB },
    rawProtocol: 'escpos',
  } as const;
  // Stored before the page opens, so it comes first in the list and the imported printer second.
  // The protocols are compared in that order below.
  await saveRoledPrinters([{ ...other, role: otherRole }]);
  const { flow } = await openPage();
  flow.editReceipt({ ip: '10.0.0.7', model: 'SP742' });
  await flow.handleImportCurrentPrinters();
  await flow.handleSetRoledRole('tcp:10.0.0.7:9100', role);
  // Entered after the import, so that the import sees just the network printer.
  flow.editReceipt({ bluetooth });
  await flow.handleSaveReceiptSettings();
  // The first entry shows that the other printer keeps escpos in each case; only the second may
  // change.
  expect((await loadRoledPrinters()).map(({ rawProtocol }) => rawProtocol)).toEqual(['escpos', language]);
  expect(flow.getState().roledPrinters).toEqual(await loadRoledPrinters());
});

describe('storage that fails', () => {
  const ID = 'tcp:10.0.0.7:9100';

  // Each row is a different way of saving, and all must report the failure alike and leave the
  // state as it was.
  test.each<[string, (flow: PrintersFlow) => Promise<void>]>([
    ['the receipt printer', (flow) => flow.handleSaveReceiptSettings()],
    ['the label printer', (flow) => flow.handleSave()],
    ['a picker choice', (flow) => flow.handleDeviceSelection({ kind: 'usb', device: USB })],
    ['an import', (flow) => flow.handleImportCurrentPrinters()],
    ['a role', (flow) => flow.handleSetRoledRole(ID, 'kitchen')],
  ])('does not let %s pass for saved', async (_, save) => {
    const { flow } = await openPage();
    flow.editReceipt({ ip: '10.0.0.7' });
    // This import has to succeed, so it runs before the write is made to fail.
    await flow.handleImportCurrentPrinters();
    // Typed after the import, so the address in the form differs from the one the role is stored
    // under.
    flow.editReceipt({ ip: '10.0.0.8' });

    vi.spyOn(device.storage, 'setItem').mockRejectedValueOnce(new Error('Full.'));
    await save(flow);
    expect(lastDialog()).toEqual(['Could not save printer settings', 'Full.']);
    // The saving flag is released, and the list still holds the printer under its old address and
    // role, so no failed change shows as done.
    expect(flow.getState()).toMatchObject({ saving: false, roledPrinters: [{ id: ID, role: 'both' }] });
  });

  test('offers no blank form whose save would remove the stored printer', async () => {
    await saveTcpConfig('10.0.0.9', 9100);
    // Fails each read until it is restored, unlike the single failures elsewhere, so the whole
    // first load goes without storage.
    const read = vi.spyOn(device.storage, 'getItem').mockRejectedValue(new Error('Locked.'));
    const { flow } = await openPage();
    // Loading has ended but the form does not count as filled. Saving blank fields would remove
    // the stored address, as the first receipt test shows.
    expect(flow.getState()).toMatchObject({ loading: false, filled: false, loadError: 'Locked.' });

    read.mockRestore();
    await flow.load();
    // A later load recovers by itself: the error is cleared and the stored address appears.
    expect(flow.getState()).toMatchObject({ filled: true, loadError: null, receipt: { ip: '10.0.0.9' } });
  });
});

describe('the picker', () => {
  test('stores and checks a choice at once, and stays open when it could not be stored', async () => {
    const { flow, printers } = await openPage();
    await flow.openDevicePicker('receipt');
    // Fails just the first write, so the same choice can be made again and succeed.
    vi.spyOn(device.storage, 'setItem').mockRejectedValueOnce(new Error('Full.'));
    await flow.handleDeviceSelection({ kind: 'usb', device: USB });
    expect(flow.getState().pickerVisible).toBe(true);
    // No job means that the check did not run for a choice that was never stored.
    expect(printers.jobs).toEqual([]);

    await flow.handleDeviceSelection({ kind: 'usb', device: USB });
    // The second attempt closes the picker and also leaves a check result, without a separate call
    // for it.
    expect(flow.getState()).toMatchObject({ pickerVisible: false, checks: { receipt: { ok: true } } });
    expect((await loadSinglePrinterSettings()).usb).toEqual({ vendorId: 1208, productId: 514 });
  });

  test('learns of a printer that is plugged in, and lists it without the Bluetooth permission', async () => {
    const { flow, printers } = await openPage();
    // With the permission request failing, the Bluetooth device listed below must not show up, yet
    // the USB one still has to.
    vi.spyOn(device.permissions, 'request').mockRejectedValue(new Error('No activity.'));
    Object.assign(printers, { usbDevices: [USB], bluetoothDevices: [{ address: 'AA' }] });
    // Stands in for plugging in a printer. The page is already open and the search is started by
    // the event, not by a handler call, so the test settles before looking.
    device.events.emit(USB_CHANGE_EVENT, { action: 'USB_DEVICE_ATTACHED' });
    await settle();
    expect(flow.getState()).toMatchObject({ usbDevices: [USB], bluetoothDevices: [], discovering: false });
  });
});

describe('the label printer', () => {
  test('is not offered for saving while its cloud key can’t be read, and still prints without it', async () => {
    await saveStoredPrinters([ZEBRA]);
    // Throws directly instead of returning a rejected promise, so the code that reads the key has
    // to cope with that as well.
    const read = vi.spyOn(testDevice.secrets, 'get').mockImplementation(() => {
      throw new Error('Keystore locked.');
    });
    // Printing can go on: the stored printer is still returned although its key can't be read.
    expect(await loadStoredPrinters()).toMatchObject([{ brand: 'Zebra' }]);
    const { flow } = await openPage();
    // The form takes the stricter view, because a save with a blank key would store the printer
    // without one.
    expect(flow.getState()).toMatchObject({ filled: false, loadError: 'Keystore locked.' });

    read.mockRestore();
    await flow.load();
    expect(flow.getState()).toMatchObject({ filled: true, savedCloudKey: 'saved-key' });
  });

  test('keeps its saved cloud key through a picker choice, out of plain storage, and loses it as a GoDEX', async () => {
    await saveStoredPrinters([ZEBRA]);
    const { flow } = await openPage();
    expect(flow.getState().label).toMatchObject({ cloudKey: 'saved-key', cloudSerials: 'A1,B2' });
    // Typed but not saved. The picker choice that follows must store the saved key and not this
    // one.
    flow.editLabel({ cloudKey: 'new-key' });
    await flow.openDevicePicker('label');
    await flow.handleDeviceSelection({ kind: 'usb', device: USB });
    // The choice changes the connection and the USB printer while the key stays "saved-key".
    expect(await loadStoredPrinters()).toMatchObject([
      { apiKey: 'saved-key', connectionType: 'usb', usbPrinter: { name: 'Till printer', vendorId: 1208 } },
    ]);

    flow.chooseLabelSize('2x3');
    await flow.handleSave();
    await flow.handleDeviceSelection({ kind: 'usb', device: USB });
    // After the save, the same choice carries "new-key", and the serials have come through as a
    // list again.
    expect(await loadStoredPrinters()).toMatchObject([{ apiKey: 'new-key', serialNumber: ['A1', 'B2'] }]);
    // Searches the values in plain storage for the key, as it belongs with the device's secrets.
    expect([...testDevice.stored.values()].join()).not.toContain('new-key');
    expect(await loadLabelSize()).toBe('2x3');

    flow.chooseBrand('GoDEX');
    flow.chooseLabelSize('');
    await flow.handleSave();
    const [printer] = await loadStoredPrinters();
    // Switching to GoDEX and saving removes the key and the serials, even though the form had
    // both.
    expect([printer?.model, printer?.apiKey, printer?.serialNumber]).toEqual(['DT2x', undefined, undefined]);
    expect(await loadLabelSize()).toBe('');
  });

  // Each row pairs a stored record with the fields it should open as: a brand in capitals with the
  // type "tcp", a printer known by its model and a status of DISABLED, and a USB printer with one
  // id, whose other field stays blank.
  test.each([
    [
      { brand: 'GODEX', connectionType: 'tcp' },
      { brand: 'GoDEX', connection: 'ip', name: 'GoDEX Label', port: '9100' },
    ],
    [
      { model: 'DT2X', status: 'DISABLED' },
      { brand: 'GoDEX', connected: false },
    ],
    [
      { connectionType: 'usb', usbPrinter: { vendorId: 5 } },
      { usbVendor: '5', usbProduct: '', connected: true },
    ],
  ])('%j is shown as it was meant', async (stored, fields) => {
    await saveStoredPrinters([stored]);
    expect((await openPage()).flow.getState().label).toMatchObject(fields);
  });

  test('prints the pipeline test on what is saved, and not once it is switched off', async () => {
    await saveStoredPrinters([{ brand: 'Zebra', connectionType: 'usb', vendorId: 5, productId: 6 }]);
    const { flow, printers } = await openPage();
    // The stored printer is on USB and has no address, so this test ends with a dialog and sends
    // no job.
    await flow.handleTestTcp();
    await flow.handleTestService();
    // The first job is therefore the one from the print service.
    expect(new TextDecoder().decode(printers.jobs[0]?.bytes)).toContain('Service test');

    // The print service works from what is saved, so the switch is followed by a save before the
    // next test print.
    flow.editLabel({ connected: false });
    await flow.handleSave();
    await flow.handleTestService();
    expect(testDevice.dialogs.map(({ title }) => title)).toEqual(['Address required', 'Sent', 'Saved', 'Failed']);
    // The count is still one: the switched-off printer was refused before a job went out.
    expect(printers.jobs).toHaveLength(1);
  });

  test('prints a compliance sample with every value that a label states', async () => {
    // The licence number is not part of the sample content; it has to come from the settings reply
    // scripted here.
    scriptAppService({ 'GET cannabis-settings/getAll/3': [{ name: 'cannabisRetailLicenseNumber', value: 'R-77' }] });
    await saveStoredPrinters([{ brand: 'Zebra', connectionType: 'usb', vendorId: 5, productId: 6 }]);
    const { flow, printers } = await openPage();
    await flow.handleCannabisSample();
    const zpl = new TextDecoder().decode(printers.jobs[0]?.bytes);
    // The sample's expiration date 2025-01-15 is expected as 01/15/2025, and its zero CBDA still
    // has to be stated. ^BC is the ZPL command for a Code 128 barcode.
    const stated = ['THC: 20%', 'THCA: 1%', 'CBDA: 0%', 'Lot: SAMPLE-LOT', 'License: R-77', '01/15/2025', '^BC'];
    // Collects the texts that are missing, so a failure names them.
    expect(stated.filter((text) => !zpl.includes(text))).toEqual([]);
  });

  test('gets a failed label again from "Retry now"', async () => {
    await saveStoredPrinters([{ brand: 'Zebra', connectionType: 'usb', vendorId: 5, productId: 6 }]);
    const { flow, printers } = await openPage();
    printers.accept = () => false;
    await flow.handleTestService();
    // Loaded again so that the state shows the queue after the failed print.
    await flow.load();
    expect(flow.getState().queue).toMatchObject({ failed: 1, retryable: 1 });

    printers.accept = () => true;
    vi.spyOn(device.clock, 'now').mockReturnValue(Date.now() + 60_000);
    await flow.handleRetryQueue();
    expect(lastDialog()).toEqual(['Retry complete', '1 job sent, 0 failed.']);
    // The failed count goes back to 0 and the job is counted as succeeded, so it was sent again
    // and not just dropped.
    expect(flow.getState().queue).toMatchObject({ failed: 0, succeeded: 1 });
  });
});
