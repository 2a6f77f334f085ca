import { settle } from '@brivel/api/testing';
import { legacySessionKeys, setStoredValue } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import { loadTcpConfig, runConfiguredReceiptPrint, saveReceiptNetworkModel, saveTcpConfig } from '@brivel/printing';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, expect, test, vi } from 'vitest';
import { button, sees } from '../../../testing/controls';
import { ReceiptPrinterHelp, type ReceiptPrinterHelpProps } from './receipt-printer-help';

const UNREACHABLE = 'Receipt print failed: FAIL native-post-checkout-print\nphase=tcp-connect';
const press = (name: string) => userEvent.click(button(name));
const isSheetOpen = () => sees('Let’s get it printing');

async function saveAddress(address: string) {
  fireEvent.change(screen.getByLabelText('Printer IP address'), { target: { value: address } });
  await press('Save printer address');
  await act(settle);
}

async function showHelp(first: ReceiptPrinterHelpProps) {
  const onRetry = vi.fn();
  const help = (props: ReceiptPrinterHelpProps) => <ReceiptPrinterHelp orderId={41} onRetry={onRetry} {...props} />;
  const { rerender } = render(help(first));
  await act(settle);
  async function report(props: ReceiptPrinterHelpProps) {
    rerender(help(props));
    await act(settle);
  }
  return { onRetry, report };
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
});

test('a printer that has moved gets its new address, and the sheet closes once the receipt prints', async () => {
  await saveTcpConfig('192.168.1.9', 9101);
  const { onRetry, report } = await showHelp({ failureMessage: UNREACHABLE });
  expect(sees(/couldn’t reach the printer at 192\.168\.1\.9,/)).toBe(true);
  await press('Printer help');
  await act(settle);

  await saveAddress('192.168.01.43');
  expect(sees(/^Enter the IP address from the network printout/)).toBe(true);
  await saveAddress(' 192.168.1.43 ');
  expect(await loadTcpConfig()).toEqual({ host: '192.168.1.43', port: 9101 });
  expect(sees('Printer address updated')).toBe(true);

  await press('Retry receipt');
  expect(onRetry).toHaveBeenCalledOnce();
  await report({ busy: true });
  await userEvent.keyboard('{Escape}');
  expect(isSheetOpen()).toBe(true);
  await report({ failureMessage: UNREACHABLE });
  expect([isSheetOpen(), sees('Printer address updated'), sees(/contact support with order #41\.$/)]).toEqual([
    true,
    false,
    true,
  ]);

  await report({ busy: true });
  await report({ failureMessage: 'Receipt sent to printer.' });
  expect([isSheetOpen(), sees(/Couldn’t connect/)]).toEqual([false, false]);
});

const DRAWER_SHUT = 'Receipt printed. Cash drawer command failed: Jammed';
const NO_ORDER = 'Receipt failed at ordersRepository.getAdminOrder: No such order';
const DISK_FULL = 'FAIL native-post-checkout-print\nphase=queue\nerror=Error: database or disk is full';

test.each([
  ['no printer set up', null, 'No receipt printer is set up', ['Open printer settings', 'Retry failed receipt']],
  ['a shut drawer', DRAWER_SHUT, 'Cash drawer didn’t open', []],
  ['a full disk', DISK_FULL, /^This device’s storage is full\. Check whether a receipt/, ['Retry failed receipt']],
  ['an order that can’t be read', NO_ORDER, /^No such order\. Nothing was sent/, ['Retry failed receipt']],
])('%s is not put down to the printer', async (_, message, words, buttons) => {
  const run = { plainText: 'x', escOptions: {}, source: 'x', isTestPrint: true };
  const reason = message ?? (await runConfiguredReceiptPrint(run)).message;
  await showHelp({ failureMessage: `Receipt not printed automatically: ${reason}` });
  expect([sees(words), sees(/^Check the printer’s power/)]).toEqual([true, false]);
  const offered = ['Open printer settings', 'Retry failed receipt'].filter((name) =>
    screen.queryByRole('button', { name }),
  );
  expect(offered).toEqual(buttons);
});

test('a dismissed notice comes back with the next failure, even the same one', async () => {
  const { report } = await showHelp({ failureMessage: UNREACHABLE });
  const notice = 'Check the printer’s power, paper and connection, then tap Retry receipt.';
  await press('Dismiss receipt notice');
  await report({ failureMessage: UNREACHABLE });
  expect(sees(notice)).toBe(false);
  await report({ failureMessage: UNREACHABLE, busy: true });
  expect(sees(notice)).toBe(true);
});

test('without a failure or a network printer the sheet holds only the checks, and a retry closes it', async () => {
  const { onRetry } = await showHelp({ failureMessage: 'Receipt sent to printer.', orderId: null });
  await press('Printer help');
  await press('Still not printing?');
  expect([sees('RECEIPT PRINTER'), sees(/contact support\.$/)]).toEqual([true, true]);
  expect([sees('View details'), sees(/Printer address/), sees(/other tablets/)]).toEqual([false, false, false]);
  await press('Retry receipt');
  expect([isSheetOpen(), onRetry.mock.calls.length]).toEqual([false, 1]);
});

test('what goes wrong in the sheet is said in it', async () => {
  testDevice.buildConfig.STAR_PRINTER_FIRMWARE_HELP_URL = 'https://printer.example/firmware';
  vi.spyOn(device.links, 'open').mockRejectedValueOnce(new Error('No browser'));
  await Promise.all([saveTcpConfig('192.168.1.9', 9100), saveReceiptNetworkModel('mC-Print3')]);
  await showHelp({});
  await press('Printer help');
  await press('Still not printing?');
  await userEvent.click(screen.getByRole('link', { name: 'Star firmware update instructions' }));
  expect(sees(/^Couldn’t open Star’s instructions/)).toBe(true);

  await setStoredValue(legacySessionKeys.savedStation, '2');
  await saveAddress('192.168.1.43');
  expect(sees(/^The register or session changed/)).toBe(true);
  expect((await loadTcpConfig())?.host).toBe('192.168.1.9');
});
