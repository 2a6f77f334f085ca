/*
 * Turns a ticket summary into the labelled amounts that a checkout shows above its total.
 * `CheckoutSums` passes its props to `sumsOf`, which decides which amounts apply and in what
 * order, and then draws one row for each. Nothing is added up here: the figures come ready from
 * the summary. Each row is one accessible element, read out as a whole.
 */
import type { MobileTicketDraft } from '@brivel/payments';
import { plainMoney, space, Text } from '@brivel/ui';
import { StyleSheet, View } from 'react-native';

export interface CheckoutSumsProps {
  readonly summary: MobileTicketDraft;
  readonly taxIncludedPricing: boolean;
  readonly cartDiscount: { readonly label?: string } | null;
}

interface Sum {
  readonly label: string;
  readonly figure: string;
  /**
   * Read out in place of label and figure where the two joined would not make a phrase.
   */
  readonly spoken?: string;
  readonly isDeduction?: boolean;
}

const charged = (label: string, amount: number): Sum => ({ label: `${label}:`, figure: plainMoney(amount) });
/**
 * Takes the discount as a positive number and turns its sign: 5 goes to `plainMoney` as -5.
 */
const deducted = (label: string, amount: number): Sum => ({ ...charged(label, -amount), isDeduction: true });

function sumsOf({ summary, taxIncludedPricing, cartDiscount }: CheckoutSumsProps): Sum[] {
  const { subtotal, cartDiscount: discount, taxInclusiveNetSubtotal: net, tax, exciseTax, taxExempt } = summary;
  // A tax of 0 on a subtotal of 40 reads "Included in prices" under inclusive pricing, but an
  // empty ticket or an exempt one shows the plain figure.
  const isTaxInPrices = taxIncludedPricing && !taxExempt && subtotal > 0 && tax === 0 && exciseTax === 0;
  // Conditions that fail leave `false`, which the filter drops. Labels double as React keys, so
  // they must stay distinct.
  return [
    charged('Subtotal', subtotal),
    discount > 0 && deducted(`Discount (${cartDiscount?.label || 'Cart'})`, discount),
    net != null && charged('Subtotal after discount', net),
    isTaxInPrices
      ? { label: 'Tax', figure: 'Included in prices', spoken: 'Tax included in prices' }
      : charged(taxExempt ? 'Tax (exempt)' : 'Tax', tax),
    exciseTax > 0 && charged('Excise', exciseTax),
    charged('Tip', summary.tip),
    summary.promoDiscount > 0 && deducted('Coupon', summary.promoDiscount),
    summary.loyaltyDiscount > 0 && deducted('Reward', summary.loyaltyDiscount),
  ].filter((sum) => sum !== false);
}

/** What leads up to the total: one below the other, or side by side where height is short. */
export function CheckoutSums({ inline, ...props }: CheckoutSumsProps & { readonly inline: boolean }) {
  return (
    <View style={inline && styles.inline}>
      {sumsOf(props).map(({ label, figure, spoken, isDeduction }) => (
        <View key={label} accessible aria-label={spoken ?? `${label} ${figure}`} style={styles.sum}>
          <Text variant="caption" tone={isDeduction ? 'success' : 'muted'} style={styles.label}>
            {`${label} `}
          </Text>
          <Text variant="caption" tone={isDeduction ? 'success' : 'default'} tabular style={styles.figure}>
            {figure}
          </Text>
        </View>
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  inline: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', columnGap: space.sm },
  // A large amount in large text goes below its label.
  sum: { maxWidth: '100%', flexDirection: 'row', flexWrap: 'wrap' },
  label: { flexShrink: 1 },
  figure: { marginLeft: 'auto' },
});
