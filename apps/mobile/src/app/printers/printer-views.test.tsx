/*
 * Tests the printer views through what a user sees and presses: the device picker, the print
 * queue, the label stock form and the diagnostics screen. Callbacks are recording mocks, and the
 * diagnostics talk to a fake printer module set on the test device.
 */
import { settle } from '@brivel/api/testing';
import { createFakePrinters, testDevice } from '@brivel/device/testing';
import { DEFAULT_LABEL_STOCK_PROFILE } from '@brivel/printing';
import { NavigationContainer } from '@react-navigation/native';
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { expect, test, vi } from 'vitest';
import { PreprintedLabelStockSettings, PrinterDiagnosticsScreen } from '.';
import { DevicePickerModal } from './device-picker-modal';
import { createPrintersFlow } from './settings/printers-flow';
import { QueuePanel } from './settings/queue-panel';

/**
 * Typed to take any values, so one helper fits every callback prop and still records what it was
 * called with.
 */
const handler = () => vi.fn<(...values: unknown[]) => void>();

test('the picker hides what cannot print, and marks the saved address however it was typed', async () => {
  // A blank name and no word on bulk output: the device must still be listed, under a general
  // name, as only the keyboard says outright that it cannot print.
  const unnamed = { vendorId: 1, productId: 2, deviceName: ' ' };
  const onSelect = handler();
  render(
    <DevicePickerModal
      visible
      title="Printer"
      loading={false}
      usbDevices={[unnamed, { vendorId: 3, productId: 4, label: 'Keyboard', hasBulkOut: false }]}
      bluetoothDevices={[{ address: 'AA:BB', name: 'Bar' }, { address: 'CC:DD' }]}
      selectedBluetoothAddress="aa:bb "
      onSelect={onSelect}
      onRefresh={handler()}
      onClose={handler()}
    />,
  );
  expect(screen.queryByText('Keyboard')).toBeNull();
  expect(screen.getByRole('button', { name: /^Bar/ }).textContent).toContain('Selected');
  // This device has no name and no bonded flag, so its address stands as the label and it counts
  // as unpaired.
  expect(screen.getByRole('button', { name: /^CC:DD/ }).textContent).toContain('Unpaired');
  await userEvent.click(screen.getByRole('button', { name: /^USB printer/ }));
  expect(onSelect.mock.calls).toEqual([[{ kind: 'usb', device: unnamed }]]);
});

test('the print queue names the orders to check, and counts the sales that have no number yet', () => {
  const flow = createPrintersFlow();
  const { queue, ...state } = flow.getState();
  // Negative ids stand for sales without a number yet: of -1, 41 and -2 one is named as #41 and
  // two are only counted.
  render(<QueuePanel flow={flow} state={{ ...state, queue: { ...queue, ordersToReview: [-1, 41, -2] } }} />);
  expect(screen.queryByText('To check: #41, 2 offline sales')).not.toBeNull();
});

test('an automatic resolution leaves no trace in the stock profile, and the branding stays', async () => {
  const kept = { ...DEFAULT_LABEL_STOCK_PROFILE, branding: 'elk-tarn' } as const;
  const onChange = handler();
  render(<PreprintedLabelStockSettings profile={{ ...kept, printerDpi: 300 }} onChange={onChange} />);
  await userEvent.click(screen.getByRole('radio', { name: 'Label printer Auto' }));
  // The strict comparison matters: a looser one would also accept a profile that still has the
  // resolution field with undefined in it.
  expect(onChange.mock.calls).toStrictEqual([[kept]]);
});

test('diagnostics that fail leave the last answer on the screen', async () => {
  // Holds one good answer for the run on opening. The list is empty at the second run, which is
  // when the rejection is created.
  const answers = [Promise.resolve({ hasWoyouPackage: true, usbDevices: [{ vendorId: 1, productId: 2 }] })];
  const getPrinterDiagnostics = () => answers.shift() ?? Promise.reject(new Error('The service died.'));
  testDevice.printers = { ...createFakePrinters(), getPrinterDiagnostics };
  render(<PrinterDiagnosticsScreen />, { wrapper: NavigationContainer });
  // Lets the run that started with the screen finish; until then the button is disabled.
  await act(settle);
  await userEvent.click(screen.getByRole('button', { name: 'Run diagnostics' }));
  // The first text is the new error, the others come from the earlier answer: the package was
  // found, the USB device reported no flags, and there was no build.
  for (const text of ['The service died.', 'AIDL service', 'bulk OUT: unknown', '? / SDK ?']) {
    expect(screen.queryByText(text)).not.toBeNull();
  }
  expect(testDevice.dialogs).toMatchObject([{ title: 'Diagnostics failed', message: 'The service died.' }]);
});
