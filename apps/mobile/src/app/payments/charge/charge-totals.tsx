import { CHARGE_TIP_PRESET_PERCENTS, dollarText, type MobileTicketDraft } from '@brivel/payments';
import { calculateCheckoutTotals } from '@brivel/sale-rules';
import { AmountRow, Grid, OptionButton, Row, Stack, Text, useLayout } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { AmountBox } from '../amount-box';

export type ChargeSummary = Pick<
  MobileTicketDraft,
  | 'subtotal'
  | 'tip'
  | 'tax'
  | 'exciseTax'
  | 'total'
  | 'taxExempt'
  | 'cartDiscount'
  | 'taxInclusiveError'
  | 'promoDiscount'
  | 'loyaltyDiscount'
>;

interface ChargeTotalsProps {
  readonly summary: ChargeSummary;
  readonly taxIncludedPricing: boolean;
}

export function ChargeTotals({ summary, taxIncludedPricing }: ChargeTotalsProps) {
  const { subtotal } = summary;
  // All that was taken off, or the figures wouldn't come to the total.
  const discount = summary.cartDiscount + summary.promoDiscount + summary.loyaltyDiscount;
  const tax = summary.tax + summary.exciseTax;
  const isTaxInPrices = taxIncludedPricing && !summary.taxExempt && subtotal > 0 && tax === 0;
  const cells = Object.entries({
    Subtotal: dollarText(subtotal),
    Tip: dollarText(summary.tip),
    Tax: isTaxInPrices ? 'Included in prices' : dollarText(tax),
    ...(discount !== 0 && { Discount: `-${dollarText(discount)}` }),
  });
  return (
    <AmountBox>
      <AmountRow emphasis="total" label="Order Total" value={dollarText(summary.total)} />
      <Row align="flex-start" justify="space-between" gap="md">
        {cells.map(([label, value], index) => (
          <Stack key={label} accessible gap="none" align={index === 0 ? 'flex-start' : 'flex-end'} style={styles.cell}>
            <Text variant="caption" tone="muted">
              {label}
            </Text>
            <Text variant="strong" align="right" tabular>
              {value}
            </Text>
          </Stack>
        ))}
      </Row>
    </AmountBox>
  );
}

interface TipChoiceProps {
  readonly summary: ChargeSummary;
  readonly percent: number;
  readonly disabled: boolean;
  readonly onChange: (percent: number) => void;
}

export function TipChoice({ summary, percent, disabled, onChange }: TipChoiceProps) {
  const { isSplit, isShort } = useLayout();
  // Six in a row leave room for "$99.99" and no more.
  const fitsOneRow = (!isSplit || isShort) && summary.subtotal < 300;
  const tipAt = (tipPercent: number) =>
    calculateCheckoutTotals({ subtotal: summary.subtotal, salesTaxRate: 0, tipPercent }).tip;
  return (
    <Stack gap="sm">
      <AmountRow emphasis="strong" label="Tip" value={dollarText(summary.tip)} />
      <Grid role="group" aria-label="Tip" columns={fitsOneRow ? 6 : 3} gap={fitsOneRow ? 'xs' : 'sm'}>
        {[...CHARGE_TIP_PRESET_PERCENTS, 0].map((preset) => (
          <OptionButton
            key={preset}
            label={preset > 0 ? `${preset}%` : 'No tip'}
            detail={preset > 0 ? dollarText(tipAt(preset)) : undefined}
            selected={preset === percent}
            disabled={disabled}
            onPress={() => onChange(preset)}
            style={styles.tip}
          />
        ))}
      </Grid>
    </Stack>
  );
}

const styles = StyleSheet.create({ cell: { flexShrink: 1 }, tip: { flexBasis: 'auto', paddingHorizontal: 0 } });
