import { StyleSheet, View } from 'react-native';
import { space } from '../look/tokens';
import type { Tone } from '../look/tone';
import { Money, type MoneyProps } from './money';
import { Text } from './text';

const VARIANTS = { quiet: 'body', normal: 'body', strong: 'strong', total: 'title' } as const;

export type AmountRowProps = {
  readonly label: string;
  /** A small line under the label. */
  readonly note?: string;
  /** One `total` on a ticket; what leads up to it is `quiet`. */
  readonly emphasis?: keyof typeof VARIANTS;
  readonly tone?: Tone;
  readonly 'aria-label'?: string;
} & (
  | Pick<MoneyProps, 'amount' | 'currency' | 'plain'>
  /** Words in place of an amount: "Included in prices", a date, a name. */
  | { readonly value: string }
);

/** A label on the left and its figure on the right, read aloud as one. */
export function AmountRow(props: AmountRowProps) {
  const { label, note, emphasis = 'normal', tone = emphasis === 'quiet' ? 'muted' : 'default' } = props;
  const look = { variant: VARIANTS[emphasis], tone, role: 'none' } as const;
  return (
    <View accessible aria-label={props['aria-label']} style={styles.row}>
      <View style={styles.words}>
        <Text {...look}>{label}</Text>
        {note ? (
          <Text variant="caption" tone="muted">
            {note}
          </Text>
        ) : null}
      </View>
      {'value' in props ? (
        <Text {...look} align="right" tabular style={styles.value}>
          {props.value}
        </Text>
      ) : (
        <Money {...look} amount={props.amount} currency={props.currency} plain={props.plain} style={styles.amount} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: space.lg },
  words: { flex: 1 },
  amount: { flexShrink: 0 },
  value: { maxWidth: '62%' },
});
