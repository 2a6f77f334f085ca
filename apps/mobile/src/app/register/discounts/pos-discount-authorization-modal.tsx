/*
 * Draws the sheet that sets a discount for the whole ticket, redeems a coupon or looks up an email
 * special. The outer component decides whether the sheet exists and when it starts over; the inner
 * one runs a flow whose state picks the section, the step, the error and the buttons. Coupon and
 * offer codes stay with the caller and come in through the props, so what is typed goes out by a
 * callback and returns at the next draw. The heading, sections and buttons are all drawn from one
 * bundle of flow, state and props.
 */
import { formatManualOfferCode } from '@brivel/marketing';
import { POS_POLICY_COPY } from '@brivel/sale-rules';
import { Notice, plainMoney, Segmented, Sheet, Text, TextField, type SegmentedOption } from '@brivel/ui';
import { useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { useRunningFlow } from '../../common';
import { SheetButtons } from '../sheet-buttons';
import { AuthorizationFields } from './authorization-fields';
import { CouponSection } from './coupon-section';
import { DiscountOptions } from './discount-options';
import { createDiscountSheetFlow, type DiscountSection, type DiscountSectionProps } from './discount-sheet-flow';
import type { DiscountSheetProps } from './discount-sheet.types';

/** A discount of the whole ticket, a coupon or an email special. It changes nothing itself: the caller gets each. */
export function PosDiscountAuthorizationModal(props: DiscountSheetProps) {
  const { visible, currentDiscount: current } = props;
  // Starts at the first value of visible, so mounting hidden is not taken for a dismissal.
  const wasVisible = useRef(visible);
  // An effect event reads the newest onDismiss, so the effect can depend on visible alone and a
  // new callback doesn't run it again.
  const dismissed = useEffectEvent(() => props.onDismiss?.());
  useEffect(() => {
    // Only true followed by false counts. Unmounting the modal while it is shown reports nothing.
    if (wasVisible.current && !visible) dismissed();
    wasVisible.current = visible;
  }, [visible]);

  // By its values: an equal record made anew must not wipe what is being typed.
  const opening = JSON.stringify([current?.label, current?.mode, current?.value, current?.totalIncludingTax]);
  // A value that goes from 10 to 15 changes the key, and React mounts a new sheet with a new flow.
  // Without a discount the four undefined values are written as null, so the key holds still from
  // draw to draw. Hiding the sheet unmounts it too.
  return visible ? <OpenSheet key={opening} {...props} /> : null;
}

function OpenSheet(sheet: DiscountSheetProps) {
  // The flow is created from a function that reads this ref, so it can outlive many draws and
  // still see the props of the latest one.
  const newest = useRef(sheet);
  // Has no dependency list on purpose: it must run after every commit. As a layout effect it comes
  // before the loading effect below, which therefore starts with current props in the ref.
  useLayoutEffect(() => {
    newest.current = sheet;
  });
  const [flow, state] = useRunningFlow(() => createDiscountSheetFlow(() => newest.current));

  const { coupon, storeId, subtotal, cartLines, minimumLineAmount, customerId } = sheet;
  // Without a coupon section there is no list to show, so null keeps the effect from loading one.
  const listedStoreId = coupon ? storeId : null;
  // Only the presence of the callback is a dependency. The function itself may be new at every
  // draw, and would then load the list each time.
  const picksProducts = Boolean(coupon?.onSelectProduct);
  // Only the store is passed on. The other values are listed so that a change of ticket, minimum
  // or customer loads the list again. What loadList returns serves as the effect's cleanup.
  useEffect(
    () => (listedStoreId ? flow.coupons.loadList(listedStoreId) : undefined),
    [flow, listedStoreId, subtotal, cartLines, minimumLineAmount, customerId, picksProducts],
  );

  const parts = { flow, state, sheet };
  const isChoosing = state.step.name === 'select';
  // The flow's own error goes first. The caller's failure is shown in the discount section only,
  // so it doesn't appear under a coupon or email code.
  const error = state.error || (state.section === 'discount' ? sheet.failure : null);
  // A scanned coupon is applied while the sheet shows its first section, and covers the caller's own error line.
  const isAboutCoupon = state.section === 'coupon' || (isChoosing && Boolean(coupon?.code));
  return (
    <Sheet
      {...headingOf(parts)}
      visible
      // The tabs and the main button stand still, whichever section or field is showing.
      tall={isChoosing}
      keepOnTapOutside
      closeLabel={null}
      onClose={flow.cancel}
      footer={
        <>
          {isAboutCoupon && coupon?.error ? <Notice kind="error" message={coupon.error} /> : null}
          {error ? <Notice kind="error" message={error} /> : null}
          <Buttons {...parts} />
        </>
      }
    >
      {isChoosing ? <Sections {...parts} /> : <AuthorizationFields {...parts} />}
    </Sheet>
  );
}

/**
 * With 'select' and 'manager' ruled out, the step left is the cashier's, and its discount fills
 * the subtitle: a percent value of 15 reads "15%", a fixed one is written as money.
 */
function headingOf({ state: { step }, sheet }: DiscountSectionProps): { title: string; subtitle: string } {
  if (step.name === 'select') {
    const special = sheet.emailSpecial ? ' or email special' : '';
    return { title: 'Set Discount/Coupon', subtitle: `Set a total, add a discount, or redeem a coupon${special}.` };
  }
  if (step.name === 'manager')
    return { title: POS_POLICY_COPY.managerDiscountTitle, subtitle: 'Manager approval is required for this discount.' };
  const { label, mode, value } = step.discount;
  const amount = mode === 'percent' ? `${value}%` : plainMoney(value);
  return { title: POS_POLICY_COPY.authorizeDiscountTitle, subtitle: `${label}: ${amount}` };
}

function Sections(parts: DiscountSectionProps) {
  const { flow, state, sheet } = parts;
  const { coupon, emailSpecial } = sheet;
  // This tab is always there. If the caller offers neither coupons nor email specials it is the
  // only one, and the tab bar is left out.
  const tabs: SegmentedOption<DiscountSection>[] = [{ value: 'discount', label: 'Total / discount' }];
  if (coupon) tabs.push({ value: 'coupon', label: 'Coupon' });
  if (emailSpecial) tabs.push({ value: 'email', label: 'Email special' });
  return (
    <>
      {tabs.length > 1 && <Segmented uneven options={tabs} value={state.section} onChange={flow.showSection} />}
      {state.section === 'discount' && <DiscountOptions {...parts} />}
      {state.section === 'coupon' && coupon && <CouponSection flow={flow} coupon={coupon} />}
      {state.section === 'email' && emailSpecial && (
        <>
          <Text tone="muted">
            Enter the offer code printed under the email QR code. Brivel finds the intended guest and lets you apply the
            special or add its product.
          </Text>
          <TextField
            autoFocus
            label="Email offer code"
            placeholder="ABCD-2345"
            autoCapitalize="none"
            autoCorrect={false}
            returnKeyType="done"
            value={emailSpecial.code}
            onChangeText={(text) => emailSpecial.onCodeChange(formatManualOfferCode(text))}
            onSubmit={() => flow.coupons.lookUpEmailSpecial(emailSpecial.code)}
          />
        </>
      )}
    </>
  );
}

const MAIN_LABELS = { select: 'Apply', cashier: POS_POLICY_COPY.continue, manager: POS_POLICY_COPY.approveDiscount };

/**
 * The section is tested before the step: coupon and email have buttons of their own, and the step
 * matters only for the last set.
 */
function Buttons({ flow, state: { section, step, busy }, sheet }: DiscountSectionProps) {
  const { coupon, emailSpecial } = sheet;
  // An email lookup under way also marks the main button as busy, but only the coupon's own work
  // disables Done.
  if (section === 'coupon' && coupon) {
    return (
      <SheetButtons
        cancel={{ label: 'Done', disabled: coupon.busy, onPress: flow.cancel }}
        main={{
          label: 'Apply coupon',
          busy: coupon.busy || emailSpecial?.busy,
          disabled: !coupon.code.trim(),
          // Blank text disables the button, yet the code is handed over untrimmed, just as it was
          // typed.
          onPress: () => flow.coupons.submitCouponCode(coupon.code, 'applied'),
        }}
      />
    );
  }
  // Cancel stays enabled during a lookup, unlike in the other two sets.
  if (section === 'email' && emailSpecial) {
    return (
      <SheetButtons
        cancel={{ label: 'Cancel', onPress: flow.cancel }}
        main={{
          label: 'Look up email special',
          busy: emailSpecial.busy,
          disabled: !emailSpecial.code.trim(),
          onPress: () => flow.coupons.lookUpEmailSpecial(emailSpecial.code),
        }}
      />
    );
  }
  // Remove is offered only before authorization starts and goes straight to the caller, not
  // through the flow.
  return (
    <SheetButtons
      remove={step.name === 'select' && sheet.currentDiscount ? { label: 'Remove', onPress: sheet.onRemove } : null}
      cancel={{ label: 'Cancel', disabled: busy, onPress: flow.cancel }}
      main={{ label: MAIN_LABELS[step.name], busy, onPress: () => void flow.submit() }}
    />
  );
}
