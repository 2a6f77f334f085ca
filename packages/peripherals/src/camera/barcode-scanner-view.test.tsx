/*
 * Drives the view with a test camera and fake timers, so that the scanner's 500 ms guard and 1500
 * ms lock can be checked to the millisecond. Codes are pushed in as frames, and the outcome is
 * read from the calls to `onScan`, the words on screen and the props that the camera got.
 */
import { device } from '@brivel/device';
import { testCamera, testDevice } from '@brivel/device/testing';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { beforeEach, expect, test, vi } from 'vitest';
import { BarcodeScannerView } from './barcode-scanner-view';

/**
 * Even 0 ms lets the pending permission request settle. Until then there is no camera to show
 * codes to.
 */
const pass = (ms = 0) => act(() => vi.advanceTimersByTimeAsync(ms));
const show = (...values: string[]) =>
  act(() => testCamera.see(...values.map((value) => ({ value, format: 'qr-code' as const }))));

beforeEach(() => {
  vi.useFakeTimers();
  testDevice.granted.add('camera');
});

test('a code that stays in sight is reported once, until the cashier asks for it again', async () => {
  const onScan = vi.fn();
  const reported = () => onScan.mock.calls.map(([scan]) => scan.barcode).join();
  render(<BarcodeScannerView onScan={onScan} />);
  await pass();
  show('', 'A');
  expect(onScan).toHaveBeenCalledWith({ barcode: 'A', format: 'qr', source: 'camera' });
  expect(testCamera.props?.active).toBe(false);
  for (let frame = 0; frame < 100; frame++) {
    await pass(100);
    show('A');
  }
  // The last A was noted 10,000 ms after the first, and each sighting renews the guard, so B would
  // be refused before 10,500.
  await pass(500);
  show('B');
  expect(reported()).toBe('A,B');

  fireEvent.click(screen.getByRole('button', { name: 'Tap to scan again' }));
  await pass(499);
  show('B');
  expect(reported()).toBe('A,B');
  await pass(1);
  show('B');
  expect(reported()).toBe('A,B,B');
  // The lock that the tap ended must not end this one early.
  await pass(1499);
  expect(testCamera.props?.active).toBe(false);
});

test('a frame that arrives after the view was switched off is ignored', async () => {
  const onScan = vi.fn();
  render(<BarcodeScannerView onScan={onScan} active={false} />);
  await pass();
  expect(testCamera.props?.active).toBe(false);
  // Calls the callback directly, as a frame that was already under way would.
  testCamera.props?.onCodes([{ value: 'A', format: 'ean-8' }]);
  expect(onScan).not.toHaveBeenCalled();
});

test.each([
  ['Camera permission denied', () => testDevice.granted.clear()],
  ['Camera permission denied', () => vi.spyOn(device.permissions, 'request').mockRejectedValue(new Error('Busy'))],
  ['No back camera found', () => (testCamera.hasBackCamera = false)],
])('without a camera it says %j', async (words, arrange) => {
  // Has to come before the render, which asks for the camera at once.
  arrange();
  render(<BarcodeScannerView onScan={() => {}} />);
  screen.getByText('Requesting camera access...');
  await pass();
  screen.getByText(words);
  expect(testCamera.props).toBeNull();
});
