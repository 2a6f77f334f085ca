/*
 * Draws the kinds of cart discount as a grid of buttons, with an amount field beneath when the
 * choice needs one. The list is rebuilt from the checkout draft and the policy at each render,
 * while the selection and the typed text come from the flow's state. Taps and typing go back to
 * the flow, so nothing is kept here.
 */
import { ORDER_DISCOUNT_LABELS } from '@brivel/sale-rules';
import { Grid, OptionButton, plainMoney, Row, Text, TextField } from '@brivel/ui';
import { HALF_ORDER_PERCENT, isCustom, type DiscountChoice, type LabelledChoice } from './discount-choice';
import type { DiscountSectionProps } from './discount-sheet-flow';
import type { DiscountSheetProps } from './discount-sheet.types';

interface DiscountOption {
  readonly choice: DiscountChoice;
  readonly label: string;
  readonly detail: string;
}

/** A percentage is chosen under the custom amount. */
const LABELLED: Record<Exclude<LabelledChoice, 'custom_percent'>, DiscountOption> = {
  half: { choice: 'half', label: ORDER_DISCOUNT_LABELS.half, detail: `${HALF_ORDER_PERCENT}% off` },
  custom_fixed: { choice: 'custom_fixed', label: ORDER_DISCOUNT_LABELS.custom_fixed, detail: '$ or % off' },
};

function optionsFor({ checkoutDraft, policy }: DiscountSheetProps): DiscountOption[] {
  // The custom entry is taken out so that it can go last, after the military rates.
  const { custom_fixed: custom, ...withValue } = LABELLED;
  const options: DiscountOption[] = [];
  if (checkoutDraft?.taxInclusiveContext)
    options.push({ choice: 'inclusive', label: 'Total including tax', detail: 'Customer pays this amount' });
  options.push(...Object.values(withValue));
  // One button for each allowed rate, and none while the policy is missing or the military
  // discount is off. Rates come in basis points: 1250 gives 'military:12.5', the same string that
  // entryFor makes, so a rate in force shows as selected.
  for (const bps of policy?.militaryDiscount?.enabled ? policy.militaryDiscount.allowedRatesBps : [])
    options.push({ choice: `military:${bps / 100}`, label: 'Military', detail: `${bps / 100}% off` });
  options.push(custom);
  return options;
}

/**
 * Fixed and percent share the one custom button, which stays selected for both. The pair beneath
 * it switches between them through choose, which empties the field.
 */
export function DiscountOptions({ flow, state: { choice, amountText }, sheet }: DiscountSectionProps) {
  // Shared by the three fields, so that each reports typing and the done key alike. The text goes
  // through unparsed, and readDiscount judges it on submit.
  const amountField = {
    value: amountText,
    inputMode: 'decimal',
    returnKeyType: 'done',
    autoFocus: true,
    selectTextOnFocus: true,
    onChangeText: flow.typeAmount,
    onSubmit: () => void flow.submit(),
  } as const;
  return (
    <>
      <Grid role="group" aria-label="Cart discount options" columns={2} gap="sm">
        {optionsFor(sheet).map(({ choice: own, ...words }) => (
          <OptionButton
            key={own}
            {...words}
            selected={isCustom(own) ? isCustom(choice) : own === choice}
            style={{ flexBasis: 'auto', minHeight: 60 }}
            onPress={() => flow.chooseOption(own)}
          />
        ))}
      </Grid>
      {choice === 'inclusive' && (
        <>
          <TextField {...amountField} label="Total including tax ($)" placeholder="Enter customer's total" />
          <Text variant="caption" tone="muted">
            Sales tax, excise tax, and the current tip are included. Payment-method fees are shown at payment.
          </Text>
        </>
      )}
      {isCustom(choice) && (
        <>
          <Row role="group" aria-label="Custom cart discount type">
            <OptionButton
              label="$ off"
              selected={choice === 'custom_fixed'}
              onPress={() => flow.choose('custom_fixed')}
            />
            <OptionButton
              label="% off"
              selected={choice === 'custom_percent'}
              onPress={() => flow.choose('custom_percent')}
            />
          </Row>
          {choice === 'custom_fixed' ? (
            <TextField
              key="fixed"
              {...amountField}
              prefix="$"
              label={`Amount off (max ${plainMoney(sheet.subtotal)})`}
            />
          ) : (
            <TextField key="percent" {...amountField} suffix="%" label="Percent off (max 100%)" />
          )}
        </>
      )}
    </>
  );
}
