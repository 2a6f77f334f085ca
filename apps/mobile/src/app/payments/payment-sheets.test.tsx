/*
 * Renders the payment sheets and works them as a cashier would, by label, checking the text on
 * screen and the calls that reach the handlers. Each test starts from reset core state, a
 * signed-in user and a freshly scripted app service, so requests and sessions don't carry over.
 * Card hardware is replaced through testDevice, which a test must fill before it renders. Most
 * sheets are rendered again with other props, because much of what is checked is what an open
 * sheet does when its total, handler or secret changes under it.
 */
import { scriptAppService, settle } from '@brivel/api/testing';
import { BrivelI18nProvider, initMobileI18n, startLocalDemoSession } from '@brivel/core';
import { resetCoreState, signInForTest } from '@brivel/core/testing';
import { createFakeCardReader, createFakeKeyedCard, DECLINED_CARD, testDevice } from '@brivel/device/testing';
import { paymentCapability } from '@brivel/payments/testing';
import { act, fireEvent, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { beforeEach, describe, expect, test, vi } from 'vitest';
import {
  CashPaymentConfirmationModal,
  CashPaymentModal,
  ChargeActionSheet,
  type ChargeActionSheetProps,
  StripeCardReaderModal,
  StripeManualCardModal,
  StripeTerminalBoot,
} from '.';
import { button, isDisabled } from '../../testing/controls';

/**
 * Accepts any arguments and returns undefined, so one mock fits every callback prop. A test that
 * needs a failing or pending callback sets that on the mock itself.
 */
const handler = () => vi.fn<(...values: unknown[]) => unknown>();
const shownText = () => document.body.textContent;
/**
 * Clicks the buttons one after another, each found only when its turn comes, so a label that
 * appears through an earlier click can be named in the same call. Pending work is settled once,
 * after the last click.
 */
async function press(...names: (string | RegExp)[]) {
  for (const name of names) await userEvent.click(button(name));
  await act(settle);
}

beforeEach(async () => {
  resetCoreState();
  await signInForTest();
  scriptAppService();
});

describe('the cash sheet', () => {
  // The first quick amount replaces the total that stands in the field: +$20 gives 20 - 12.34 =
  // 7.66. The next one adds, so +$5 makes 25 and 12.66. After Exact the total counts as entered,
  // and +$5 makes 17.34, which leaves 5.00.
  test('works out the change, and confirms nothing below the total', async () => {
    const props = { visible: true, totalDue: 12.34, onConfirm: handler(), onClose: handler() };
    const { rerender } = render(<CashPaymentModal {...props} />);
    await press('+$20');
    expect(shownText()).toContain('Change due: $7.66');
    await press('+$5');
    expect(shownText()).toContain('Change due: $12.66');
    await press('Exact', '+$5');
    expect(shownText()).toContain('Change due: $5.00');
    // Keypad digits are cents: 5, 0, 0 is $5.00, which is 7.34 short of 12.34, so submitting must
    // stay disabled.
    await press('C', '5', '0', '0');
    expect(shownText()).toContain('Change due: $7.34 missing$0.00');
    expect(isDisabled('Submit cash payment')).toBe(true);
    await press('C');
    // Five digits make 500.00, and deleting the last leaves 50.00, so the change is 50 - 12.34 =
    // 37.66. Confirming also closes the sheet, hence the single onClose call below.
    await press('5', '0', '0', '0', '0', 'Delete last digit', 'Submit cash payment');
    expect(props.onConfirm.mock.calls).toEqual([[{ cashTendered: 50, changeDue: 37.66 }]]);
    expect(props.onClose).toHaveBeenCalledTimes(1);

    // With debitReader the expected tender equals the total rounded up to a multiple of 5, plus
    // the 5 pressed: 12.34 gives 15 + 5 = 20. The 50 typed before must not survive the switch.
    rerender(<CashPaymentModal {...props} debitReader />);
    await press('+$5', 'Confirm Debit Reader payment');
    expect(props.onConfirm).toHaveBeenLastCalledWith({ cashTendered: 20, changeDue: 7.66 });
    // Another total starts the open sheet anew.
    rerender(<CashPaymentModal {...props} debitReader totalDue={21} />);
    // 21 rounds up to 25, and the 5 pressed makes 30, so 9 is due back. Had the earlier 20 been
    // kept, the tender would be 25.
    await press('+$5', 'Confirm Debit Reader payment');
    expect(props.onConfirm).toHaveBeenLastCalledWith({ cashTendered: 30, changeDue: 9 });
  });

  // The field starts with the total of 2.00. Typing 2, 0, 0, 0 must give 20.00 and not digits
  // appended to that total, so the change is 18.
  test('the first digit on the keypad takes the place of the total', async () => {
    const onConfirm = handler();
    render(<CashPaymentModal visible totalDue={2} onConfirm={onConfirm} onClose={handler()} />);
    await press('2', '0', '0', '0', 'Submit cash payment');
    expect(onConfirm.mock.calls).toEqual([[{ cashTendered: 20, changeDue: 18 }]]);
  });

  test.each([
    ['2000', [[{ cashTendered: 20, changeDue: 7.66 }]]],
    ['412345678905', []],
  ])('Enter after %s was typed', (value, confirmed) => {
    // A fresh mock for each row, so that an empty list of calls proves that this Enter confirmed
    // nothing. "2000" reads as 20.00 and leaves 7.66, while the twelve-digit value is refused
    // although as cents it would far exceed the total.
    const onConfirm = handler();
    render(<CashPaymentModal visible totalDue={12.34} onConfirm={onConfirm} onClose={handler()} />);
    const field = screen.getByLabelText('Cash tendered');
    fireEvent.change(field, { target: { value } });
    fireEvent.keyDown(field, { key: 'Enter' });
    expect(onConfirm.mock.calls).toEqual(confirmed);
  });
});

// The same component is rendered for a debit reader sale and then for a card sale, so the second
// half also shows that wording from the first tender doesn't linger.
test('the confirmation fits its tender, and leaves a failed print to the printer help', async () => {
  const sale = {
    visible: true,
    totalDue: 12,
    cashTendered: 15,
    changeDue: 3,
    printingReceipt: false,
    onPrintReceipt: handler(),
    onClose: handler(),
  };
  const { rerender } = render(
    <CashPaymentConfirmationModal
      {...sale}
      method="debit_reader"
      orderId={-3}
      canPrintReceipt={false}
      labelCount={1}
      onPrintLabels={handler()}
    />,
  );
  // For the debit reader the charged amount is the 15.00 tendered, not the 12.00 due, with 3.00
  // given back. The order id is printed as it stands, even when negative.
  expect(shownText()).toMatch(/Order #-3 .*Reader charged\$15\.00Change due\$3\.00.*unavailable for this cash sale/);
  // The two prints are independent: canPrintReceipt being false disables the receipt only, and one
  // label gives the singular "item".
  expect([isDisabled('Print receipt'), isDisabled('Print labels for 1 order item')]).toEqual([true, false]);

  const failed = {
    ...sale,
    method: 'card',
    canPrintReceipt: true,
    receiptStatusMessage: 'Receipt print failed: the printer is offline.',
    kitchenNotice: 'Tell the cook.',
  } as const;
  // The spread brings the earlier sale's tender of 15 along, yet a card sale must show the 12.00
  // due. The labels and the order id are gone, because failed doesn't carry them.
  rerender(<CashPaymentConfirmationModal {...failed} />);
  await act(settle);
  expect(shownText()).toMatch(/Paid with card\$12\.00.*Tell the cook\./);
  await press('Retry failed receipt');
  expect(sale.onPrintReceipt).toHaveBeenCalledTimes(1);
  // The raw failure text must stay off this sheet. The cashier sees only the retry button, which
  // calls the same onPrintReceipt as a first print.
  expect(shownText()).not.toContain(failed.receiptStatusMessage);
});

// The app is set to Spanish to show that the cancel button follows the locale, while the other
// labels checked here are expected in English.
test('the charge sheet offers what the chosen method can do, and closes before the cash keypad opens', async () => {
  // The setting is the string 'false', which is truthy in JavaScript, so it has to be compared as
  // text. The payment option below does support Tap to Pay, so only this setting can hide it.
  testDevice.buildConfig.TAP_TO_PAY_ENABLED = 'false';
  const i18n = await initMobileI18n({ getStoredLocale: async () => 'es' });
  // One list shared by the callbacks keeps their order across handlers, which separate mocks would
  // not show side by side.
  const calls: string[] = [];
  const noting = (name: string) => () => void calls.push(name);
  const sheet = (fields: Partial<ChargeActionSheetProps>) => (
    <BrivelI18nProvider i18n={i18n}>
      <ChargeActionSheet
        visible
        checkoutReady
        taxIncludedPricing
        tipPercent={0}
        paymentOptions={[
          paymentCapability(1, 'Counter', { supportsCash: true, supportsCardPresent: true, supportsTapToPay: true }),
        ]}
        selectedPaymentOptionId={1}
        checkoutSummary={{
          subtotal: 10.1,
          tip: 0,
          tax: 0,
          exciseTax: 0,
          total: 8.1,
          taxExempt: false,
          cartDiscount: 0.5,
          promoDiscount: 0.5,
          loyaltyDiscount: 1,
        }}
        onClose={noting('close')}
        onTipPercentChange={(percent) => calls.push(`tip ${percent}`)}
        onPaymentOptionSelect={handler()}
        onPrepareCashCheckout={noting('cash')}
        onPrepareCardPresentCheckout={noting('reader')}
        onPrepareManualCardCheckout={handler()}
        onPrepareTapToPayCheckout={handler()}
        onBeginCashTenderFlow={noting('keypad')}
        {...fields}
      />
    </BrivelI18nProvider>
  );
  const { rerender } = render(sheet({}));
  // The three discounts are shown as one sum: 0.5 + 0.5 + 1 = 2.00.
  expect(shownText()).toContain('TaxIncluded in pricesDiscount-$2.00');
  expect(shownText()).not.toContain('Tap to Pay');
  await act(settle);
  // Nothing was clicked, so Enter can reach the cash action only if the sheet has moved the focus
  // there; the settle before it gives that time to happen. splice(0) then empties the list for the
  // next steps.
  await userEvent.keyboard('{Enter}');
  expect(calls.splice(0)).toEqual(['close', 'keypad']);
  // 1.515 is shown as the 1.52 that the ticket will charge.
  await press(/^15%\s*\$1\.52$/, 'Pay with cash', 'Card present', 'Cancelar');
  // Cash closes the sheet first and opens the keypad after it, so two sheets never overlap. Card
  // present prepares the reader first and then closes. The last close comes from the cancel
  // button.
  expect(calls).toEqual(['tip 15', 'close', 'keypad', 'reader', 'close', 'close']);

  rerender(sheet({ checkoutReady: false }));
  expect(['No tip', 'Pay with cash', 'Card present'].map(isDisabled)).toEqual([true, true, true]);
  // No payment option has the id 9, so the cash button disappears altogether, unlike the disabled
  // buttons of a checkout that isn't ready.
  rerender(sheet({ selectedPaymentOptionId: 9 }));
  expect(shownText()).not.toContain('Pay with cash');
});

describe('cards', () => {
  // 1250 cents must appear as 12.50 on the card sheets. The shared onClose mock is not reset
  // between tests, so no test should count its calls.
  const charge = { visible: true, totalCents: 1250, orderId: 44, storeId: 3, onClose: handler() };
  // The payment id that the keyed card test expects, pi_1, is the part of this secret before
  // "_secret".
  const keyed = { ...charge, publishableKey: 'pk', clientSecret: 'pi_1_secret_x' };

  test('a reader payment keeps the contact that was typed, and is recorded by the newest handler', async () => {
    testDevice.cardReader = createFakeCardReader();
    // The path ends in the storeId of the charge, so a sheet that asked for another store's token
    // would find no scripted answer.
    const service = scriptAppService({ 'GET payment-gateway/client/stripe/connection_token/3': { secret: 'pst_1' } });
    const recognition = {
      enabled: true,
      knownEmail: null,
      knownName: 'Ana',
      visitCount: 2,
      needEmail: true,
      needPhone: false,
    } as const;
    // Both renders use the same tree, so the second one updates the mounted sheet and keeps its
    // payment in progress instead of starting over.
    const sheet = (onSuccess: () => unknown) => (
      <StripeTerminalBoot>
        <StripeCardReaderModal {...charge} mode="card_present" recognition={recognition} onSuccess={onSuccess} />
      </StripeTerminalBoot>
    );
    const { rerender } = render(sheet(handler()));
    // Two earlier visits are shown as three, because the present one is counted too.
    expect(shownText()).toMatch(/Returning guest - 3 visits.*USD 12\.50/);
    await press('Connect & Charge');
    // The handler is replaced after the card was charged but before the contact is saved. A sheet
    // that held on to the first handler would record the sale with outdated data.
    const onSuccess = handler();
    rerender(sheet(onSuccess));
    fireEvent.change(screen.getByPlaceholderText('Email address'), { target: { value: ' ana@b.test ' } });
    await press('Save & Done');
    // The spaces typed around the address are trimmed, and the phone, which was not asked for, is
    // sent as null instead of being left out.
    expect(service.requests.at(-1)?.body).toEqual({
      paymentIntentId: 'pi_1',
      email: 'ana@b.test',
      phone: null,
      consent: true,
    });
    expect(onSuccess.mock.calls).toEqual([['pi_1', false]]);
  });

  // Neither a reader nor a keyed card form is put on the device here. Both sheets are rendered
  // together, so the message must appear exactly twice, and autoStart must not lead to an
  // approval.
  test('a device without a reader says so, and approves nothing', async () => {
    const onSuccess = handler();
    render(
      <StripeTerminalBoot>
        <StripeCardReaderModal {...charge} autoStart mode="card_present" onSuccess={onSuccess} />
        <StripeManualCardModal {...keyed} onSuccess={onSuccess} />
      </StripeTerminalBoot>,
    );
    await act(settle);
    expect(shownText().match(/Cards can't be taken on this device\./g)).toHaveLength(2);
    expect(onSuccess).not.toHaveBeenCalled();
  });

  test('a keyed card is declined, then approved, and not asked for again when its recording fails', async () => {
    const form = (testDevice.keyedCard = createFakeKeyedCard());
    // Only the first recording fails, so the test reaches the state in which the card has been
    // approved but the sale is not yet recorded.
    const onSuccess = handler().mockRejectedValueOnce(new Error('The service is down.'));
    const onDecline = handler();
    form.confirmAnswer = { error: DECLINED_CARD };
    const { rerender } = render(<StripeManualCardModal {...keyed} onSuccess={onSuccess} onDecline={onDecline} />);
    await act(settle);
    await press('Pay $12.50');
    expect(screen.getByLabelText('Declined payment details').textContent).toContain(
      'No payment was taken.AttemptedUSD $12.50',
    );

    // An answer without an error counts as an approval, so Retry goes through on the same form.
    form.confirmAnswer = {};
    await press('Retry');
    expect(shownText()).toContain('Card approved. The service is down. Retry recording this payment;');
    await press('Retry recording payment');
    // The form was confirmed twice, once for the decline and once for the approval. Retrying the
    // recording calls onSuccess again with the same id but doesn't confirm again, which would
    // charge the guest twice.
    expect([form.confirmed, onDecline.mock.calls.length, onSuccess.mock.calls]).toEqual([2, 1, [['pi_1'], ['pi_1']]]);

    // A new secret starts the open sheet on another payment. With the same empty answer, a secret
    // beginning with "seti_" yields no payment id, so the sheet reports that and leaves onSuccess
    // at its two earlier calls.
    rerender(<StripeManualCardModal {...keyed} clientSecret="seti_2_secret_y" onSuccess={onSuccess} />);
    await act(settle);
    await press('Pay $12.50');
    expect(shownText()).toContain('Card setup completed, but Stripe did not return an intent id.');
    expect(onSuccess).toHaveBeenCalledTimes(2);
  });

  test('a demo touches no reader', async () => {
    // A working reader is attached on purpose: if the demo used it, its lists of calls and
    // settings would show it.
    const reader = (testDevice.cardReader = createFakeCardReader());
    startLocalDemoSession('restaurant');
    const onSuccess = handler();
    render(
      <StripeTerminalBoot>
        <StripeCardReaderModal {...charge} autoStart mode="card_present" onSuccess={onSuccess} />
      </StripeTerminalBoot>,
    );
    await press('Complete simulated payment');
    expect(onSuccess.mock.calls).toEqual([[expect.stringMatching(/^DEMO-CARD-\d+$/), false]]);
    expect([reader.calls, reader.settings]).toEqual([[], null]);
  });
});
