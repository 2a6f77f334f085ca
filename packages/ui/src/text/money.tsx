import { formatCurrency } from '@brivel/sale-rules';
import { Text, type TextProps } from './text';

export interface MoneyProps extends Omit<TextProps, 'children'> {
  /** In dollars, not cents. */
  readonly amount: number;
  readonly currency?: string;
}

export function Money({ amount, currency, ...props }: MoneyProps) {
  return (
    <Text role="none" align="right" tabular {...props}>
      {formatCurrency(amount, currency)}
    </Text>
  );
}
