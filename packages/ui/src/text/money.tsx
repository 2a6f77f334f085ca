import { formatCurrency } from '@brivel/sale-rules/money';
import { Text, type TextProps } from './text';

export interface MoneyProps extends Omit<TextProps, 'children'> {
  /** In dollars, not cents. */
  readonly amount: number;
  readonly currency?: string;
  /** The register's form: always "$", and no thousands separators. */
  readonly plain?: boolean;
}

/** 1234.5 is "$1234.50" and -2 is "-$2.00". */
export function plainMoney(amount: number): string {
  const figures = Math.abs(amount).toFixed(2);
  return `${amount < 0 && figures !== '0.00' ? '-' : ''}$${figures}`;
}

export function Money({ amount, currency, plain, ...props }: MoneyProps) {
  return (
    <Text role="none" align="right" tabular {...props}>
      {plain ? plainMoney(amount) : formatCurrency(amount, currency)}
    </Text>
  );
}
