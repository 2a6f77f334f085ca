/*
 * Draws the sheet that discounts one cart line by a penny price, an amount off each unit or a
 * percent. The sheet keeps the raw entry, and every draw derives the discount from it, then prices
 * the line for the preview. An entry that breaks a limit gives no discount: the preview shows the
 * undiscounted total, and Apply explains the limit instead of calling the caller. Closing the
 * sheet after a success is left to the caller.
 */
import type { LineDiscount } from '@brivel/records';
import {
  calculateCartLinePricing,
  ORDER_DISCOUNT_LABELS,
  PENNY_PRICE_LABEL,
  pennyPriceDiscount,
} from '@brivel/sale-rules';
import { Notice, OptionButton, plainMoney, Row, Sheet, Stack, Text, TextField } from '@brivel/ui';
import { useState } from 'react';
import { InsetBox } from '../inset-box';
import { SheetButtons } from '../sheet-buttons';

export interface ProductDiscountModalProps {
  readonly visible: boolean;
  readonly productName: string;
  /** Of one unit, before tax. */
  readonly unitPrice: number;
  /**
   * Counts for the preview and the key only: the limit on a fixed amount is the price of one unit,
   * whatever the quantity.
   */
  readonly quantity: number;
  readonly currentDiscount: LineDiscount | null;
  /** Why the caller couldn't apply it, while it keeps the sheet open. */
  readonly failure?: string | null;
  /** Null removes the discount. */
  readonly onApply: (discount: LineDiscount | null) => void;
  readonly onCancel: () => void;
}

/**
 * What has been entered so far, valid or not. Picking the penny price leaves mode and text alone,
 * so going back to the custom amount finds them again.
 */
interface Entry {
  readonly isPenny: boolean;
  readonly mode: LineDiscount['mode'];
  /**
   * Kept as text, since a half-typed number such as "2." would lose its point as a number.
   */
  readonly text: string;
}

/**
 * A penny price is known by its label, not its value, and that value is kept out of the text
 * field. A percent discount of 15 gives mode 'percent' and text '15'; no discount gives 'fixed'
 * and an empty field.
 */
function entryFor(current: LineDiscount | null): Entry {
  const isPenny = current?.label === PENNY_PRICE_LABEL;
  return { isPenny, mode: current?.mode ?? 'fixed', text: current && !isPenny ? String(current.value) : '' };
}

function discountOf({ isPenny, mode, text }: Entry, unitPrice: number): LineDiscount | null {
  if (isPenny) return pennyPriceDiscount(unitPrice);
  // An empty field becomes 0 and letters become NaN; both are refused below.
  const value = Number(text);
  // Written as a negated test because every comparison with NaN is false, so NaN ends up refused.
  // The upper limits are included: at a unit price of 8, an amount of 8 passes and 8.01 doesn't,
  // while a percent may reach 100.
  if (!(value > 0 && value <= (mode === 'percent' ? 100 : unitPrice))) return null;
  // A fixed value carries perUnit because it was checked against one unit's price, not against the
  // line total.
  return mode === 'percent'
    ? { label: ORDER_DISCOUNT_LABELS.custom_percent, mode, value }
    : { label: ORDER_DISCOUNT_LABELS.custom_fixed, mode, value, perUnit: true };
}

/**
 * Asked only after discountOf gave null. Its cases and limits must follow those of discountOf, or
 * the message would name the wrong rule.
 */
function refusalOf({ isPenny, mode }: Entry, unitPrice: number): string {
  if (isPenny) return 'This product must cost more than $0.01 to apply penny pricing.';
  if (mode === 'percent') return 'Enter a percent greater than 0 and up to 100.';
  return `Enter an amount per item greater than $0.00 and up to ${plainMoney(unitPrice)}.`;
}

/** The discount of one line, with the price that it leads to. */
export function ProductDiscountModal(props: ProductDiscountModalProps) {
  const { productName, unitPrice, quantity, currentDiscount: current } = props;
  // By its values: the caller may make the current discount anew at every draw.
  const opening = JSON.stringify([productName, unitPrice, quantity, current?.label, current?.mode, current?.value]);
  // A new key drops what was typed and reads the current discount afresh, as when the quantity
  // goes from 2 to 3. The failure is not part of the key, so a refused discount stays in the field
  // to be corrected.
  return props.visible ? <OpenSheet key={opening} {...props} /> : null;
}

function OpenSheet({
  productName,
  unitPrice,
  quantity,
  currentDiscount,
  failure,
  onApply,
  onCancel,
}: ProductDiscountModalProps) {
  // Read once per mount; a later discount gets in through the key.
  const [entry, setEntry] = useState(() => entryFor(currentDiscount));
  // Hides the caller's failure while it is set. Once an edit clears it, a failure that still
  // stands shows again.
  const [error, setError] = useState<string | null>(null);
  const { isPenny } = entry;
  const isPercent = entry.mode === 'percent';
  const discount = discountOf(entry, unitPrice);
  const { gross, net } = calculateCartLinePricing({ unitPrice, qty: quantity, lineDiscount: discount });
  // Null must not reach onApply from here, since the caller takes it as a removal. With a unit
  // price of 8, entering 9 gives null and so sets the refusal.
  const apply = () => (discount ? onApply(discount) : setError(refusalOf(entry, unitPrice)));

  // Any edit clears the old refusal. The mode buttons send an empty text along, so 20 typed as a
  // percent is not read as 20 dollars.
  function change(changes: Partial<Entry>) {
    setEntry((before) => ({ ...before, ...changes }));
    setError(null);
  }

  return (
    <Sheet
      visible
      tall
      keepOnTapOutside
      eyebrow={
        <Text variant="eyebrow" tone="primary">
          PRODUCT DISCOUNT
        </Text>
      }
      title="Add discount"
      subtitle={productName}
      closeLabel={null}
      onClose={onCancel}
      footer={
        <>
          <Notice kind="error" message={error ?? failure} />
          <SheetButtons
            remove={currentDiscount && { label: 'Remove', onPress: () => onApply(null) }}
            cancel={{ label: 'Cancel', onPress: onCancel }}
            main={{ label: 'Apply', onPress: apply }}
          />
        </>
      }
    >
      <Text variant="caption" tone="muted">
        Choose a penny price, take an amount off each item, or apply a percentage. Prices shown are before tax.
      </Text>
      <Row>
        <OptionButton
          label="Penny price"
          detail="$0.01 each"
          aria-label="Penny price, $0.01 each"
          selected={isPenny}
          disabled={!pennyPriceDiscount(unitPrice)}
          onPress={() => change({ isPenny: true })}
        />
        <OptionButton
          label="Custom Amount"
          detail="Per-item $ or % off"
          selected={!isPenny}
          onPress={() => change({ isPenny: false })}
        />
      </Row>
      {isPenny ? (
        <Preview heading="New product price" note="Each item is priced at one penny before tax." amount={0.01} />
      ) : (
        <>
          <Row>
            <OptionButton
              label="$ off each"
              selected={!isPercent}
              onPress={() => change({ mode: 'fixed', text: '' })}
            />
            <OptionButton label="% off" selected={isPercent} onPress={() => change({ mode: 'percent', text: '' })} />
          </Row>
          <TextField
            key={entry.mode}
            {...(isPercent ? { suffix: '%', placeholder: '0' } : { prefix: '$', placeholder: '0.00' })}
            label={isPercent ? 'Percent off (max 100%)' : `Amount off each item (max ${plainMoney(unitPrice)})`}
            aria-label={isPercent ? 'Percent off' : 'Amount off'}
            autoFocus
            selectTextOnFocus
            inputMode="decimal"
            returnKeyType="done"
            value={entry.text}
            onChangeText={(text) => change({ text })}
            onSubmit={apply}
          />
          <Preview
            heading="New line total"
            note={`Original line total: ${plainMoney(gross)} before tax.`}
            amount={net}
          />
        </>
      )}
    </Sheet>
  );
}

/**
 * A polite live region, so a screen reader speaks the new amount while the entry changes. The
 * label repeats the heading to give the number its meaning.
 */
function Preview({
  heading,
  note,
  amount,
}: {
  readonly heading: string;
  readonly note: string;
  /**
   * For a penny price this is the price of one unit, for a custom discount the net total of the
   * line.
   */
  readonly amount: number;
}) {
  return (
    <InsetBox aria-live="polite">
      <Row gap="md">
        <Stack grow gap="none">
          <Text variant="strong">{heading}</Text>
          <Text variant="caption" tone="muted">
            {note}
          </Text>
        </Stack>
        <Text variant="title" role="none" tabular aria-label={`${heading}: ${plainMoney(amount)}`}>
          {plainMoney(amount)}
        </Text>
      </Row>
    </InsetBox>
  );
}
