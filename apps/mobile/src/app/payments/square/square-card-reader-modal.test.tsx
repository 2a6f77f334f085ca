/*
 * Runs the Square checkout sheet together with its real flow, and replaces only the app service's
 * answers, the device permissions and single methods of the Square service. The tests open the
 * sheet, let its preparation finish, then charge and check both the screen and the calls. The
 * first group stops the preparation at successive stages; the second gives the sheet a reader and
 * follows the charge through verification.
 */
import { scriptAppService, settle } from '@brivel/api/testing';
import { setActiveCashierSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { act, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { button, isDisabled } from '../../../testing/controls';
import { SquareCardReaderModal, type SquareCardReaderModalProps } from './square-card-reader-modal';
import { squareMobilePaymentsService as square } from './square-service';

/**
 * These keys are the method and path of a request, and the 3 at the end of two of them is the
 * storeId that open() passes.
 */
const STATUS = 'GET payment-providers/square/status/3';
const SESSION = 'POST payment-providers/square/mobile-sdk-session/3';
const VERIFY = 'POST payment-providers/square/mobile-payments/3/verify';
/**
 * The answers for a store that may charge. The environment here has to equal the one given to the
 * sheet, or preparation stops.
 */
const READY = {
  [STATUS]: { ready: true, capabilities: { mobileInPerson: true } },
  [SESSION]: { environment: 'PRODUCTION' },
};

const handler = () => vi.fn<(...values: unknown[]) => unknown>();
const shownText = () => document.body.textContent;

/**
 * The props in given come last and win. The returned handlers are still the defaults, so a test
 * that passes its own onSuccess must check that one.
 */
async function open(given: Partial<SquareCardReaderModalProps> = {}) {
  const handlers = { onSuccess: handler(), onDecline: handler(), onClose: handler() };
  const ids = { storeId: 3, orderId: 44, paymentAttemptId: 'try-1', referenceId: 'ref-1' };
  const amounts = { totalCents: 2500, tipCents: 300, applicationFeeCents: 10, currency: 'USD' };
  const terms = { mode: 'card_present', environment: 'PRODUCTION', merchantDisplayName: 'Cafe', requireOnline: false };
  const view = render(<SquareCardReaderModal visible {...ids} {...amounts} {...terms} {...handlers} {...given} />);
  await act(settle);
  return { ...handlers, ...view };
}

async function charge() {
  await userEvent.click(button('Charge $25.00'));
  await act(settle);
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  // Preparation refuses to start without both a station and a device, so each test begins with
  // them.
  setActiveCashierSession({ stationId: 4, deviceId: 'tablet-1' });
  vi.spyOn(device.permissions, 'request').mockResolvedValue('granted');
});

test.each([
  ['no station', { stationId: null }, 'Select an active station and registered device', []],
  ['a store that is not ready', { status: { ready: true } }, 'not ready for this store.', [STATUS]],
  ['a blocked permission', { permission: 'never_ask_again' }, 'Square permissions are blocked.', [STATUS]],
  ['a build without the SDK', {}, 'not available in this version of Brivel.', [STATUS, SESSION]],
] as const)('nothing can be charged with %s', async (_, facts, message, sent) => {
  // Spreading false adds nothing, so the status answer is replaced only in the row that names one.
  // That row says ready but lists no mobile capability, which is still not enough.
  const service = scriptAppService({ ...READY, ...('status' in facts && { [STATUS]: facts.status }) });
  if ('stationId' in facts) setActiveCashierSession(facts);
  if ('permission' in facts) vi.spyOn(device.permissions, 'request').mockResolvedValue(facts.permission);
  await open();
  expect(screen.getByRole('alert').textContent).toContain(message);
  // The requests sent show how far preparation came: none without a station, only the status when
  // the store or a permission fails, and also the session when the SDK is what's lacking.
  expect(service.sent()).toEqual(sent);
  expect(isDisabled('Charge $25.00')).toBe(true);
});

describe('with a reader that answers', () => {
  function attachReader(verification: object) {
    const stopObserving = handler();
    const service = scriptAppService({ ...READY, [VERIFY]: verification });
    vi.spyOn(square, 'authorize').mockResolvedValue();
    // A charge of 0 and a reader without a status are the edge cases of the reader row, which must
    // show "UNKNOWN - 0%" and not drop the zero.
    vi.spyOn(square, 'getReaders').mockResolvedValue([{ id: 1, batteryStatus: { percent: 0 } }]);
    vi.spyOn(square, 'observeReaders').mockResolvedValue(stopObserving);
    vi.spyOn(square, 'usesMagstripeReader').mockResolvedValue(false);
    const takePayment = vi.spyOn(square, 'takePayment').mockResolvedValue({ offline: false, squarePaymentId: 'sq-1' });
    return { takePayment, stopObserving, service };
  }

  test('the tip is asked apart, and no second charge starts while the sale is finished', async () => {
    const { takePayment, stopObserving } = attachReader({ status: 'COMPLETED' });
    // A promise that never resolves holds the sheet at the point where the sale is being finished.
    const onSuccess = handler().mockReturnValue(new Promise(() => {}));
    const { unmount } = await open({ onSuccess, requireOnline: true });
    expect(shownText()).toContain('UNKNOWN - 0%');
    await charge();
    // The reader gets 2500 - 300 = 2200 plus the tip of 300. Offline is refused because of
    // requireOnline, even though the environment is production.
    expect(takePayment.mock.calls).toMatchObject([[{ amountCents: 2200, tipCents: 300, allowOffline: false }]]);
    expect(onSuccess.mock.calls).toEqual([['sq-1', false, true]]);
    expect([isDisabled('Charge $25.00'), isDisabled('Close')]).toEqual([true, true]);
    // Unmounting runs the flow's close, which must end the observation of readers exactly once.
    unmount();
    expect(stopObserving).toHaveBeenCalledOnce();
  });

  test('no card is charged for an order that another station has paid since the sheet opened', async () => {
    const { takePayment, service } = attachReader({ status: 'COMPLETED' });
    await open();
    // Scripted only after opening, so it's the check just before the charge that has to notice it.
    service.script['GET order/admin/44'] = { id: 44, paid: true };
    await charge();
    expect(shownText()).toContain('Order #44 was already paid.');
    expect(takePayment).not.toHaveBeenCalled();
  });

  // Each status takes another branch of the flow: PROCESSING is pending, FAILED is a decline whose
  // text is made from the lowercased status, and an unknown status is an error.
  test.each([
    ['PROCESSING', 'Square accepted the offline payment locally.'],
    ['FAILED', 'Square payment failed.'],
    ['ODD', 'Square returned ODD; the order was not marked paid.'],
  ])('a verification that says %s is no success, and no second charge follows', async (status, message) => {
    attachReader({ status });
    const { onSuccess } = await open();
    await charge();
    expect(shownText()).toContain(message);
    expect(onSuccess).not.toHaveBeenCalled();
    expect(isDisabled('Charge $25.00')).toBe(true);
  });

  test.each([true, false])('a decline can be retried only when the reader let go of it: %s', async (letsGo) => {
    // The code is given as errorCode and not as code, and the rejected value is no Error, so this
    // also covers how such failures are read.
    attachReader({}).takePayment.mockRejectedValue({ errorCode: 'CARD_DECLINED' });
    // Without this stub the cancellation is expected to fail, which must leave the retry disabled.
    if (letsGo) vi.spyOn(square, 'cancelPayment').mockResolvedValue();
    await open();
    await charge();
    expect(shownText()).toContain('Square error: CARD_DECLINED');
    expect(isDisabled('Retry Payment')).toBe(!letsGo);
  });

  test('an attempt of the sandbox is never charged in production', async () => {
    attachReader({});
    // The session still answers PRODUCTION, so the mismatch is found before the sheet becomes
    // ready.
    await open({ environment: 'SANDBOX' });
    expect(screen.getByRole('alert').textContent).toContain('expects Square SANDBOX, not PRODUCTION.');
    expect(isDisabled('Charge $25.00')).toBe(true);
  });
});
