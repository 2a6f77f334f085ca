import { supportsTapToPay } from '@brivel/core';
import { dollarText, type PaymentOption, type PaymentOptionEstimate } from '@brivel/payments';
import { DEBIT_READER_CAPABILITY_ID } from '@brivel/sale-rules';
import { makeStyles, Row, space, Stack, Text, Tick, Touchable } from '@brivel/ui';

interface PaymentOptionRowProps {
  readonly option: PaymentOption;
  readonly estimate: PaymentOptionEstimate;
  readonly selected: boolean;
  readonly onSelect: (id: number) => void;
}

function abilitiesOf(option: PaymentOption): string {
  const abilities = [
    option.supportsCash && (option.id === DEBIT_READER_CAPABILITY_ID ? 'External debit reader · cash change' : 'Cash'),
    option.supportsManualCard && 'Manual card',
    option.supportsCardPresent && 'Card reader',
    supportsTapToPay(option.supportsTapToPay) && 'Tap to Pay',
  ];
  return abilities.filter(Boolean).join(' / ');
}

export function PaymentOptionRow({ option, estimate, selected, onSelect }: PaymentOptionRowProps) {
  const styles = useStyles();
  return (
    <Touchable
      role="radio"
      aria-checked={selected}
      onPress={() => onSelect(option.id)}
      style={[styles.row, selected && styles.selected]}
      hoverStyle={selected ? styles.selected : styles.hovered}
      pressStyle={styles.selected}
    >
      <Tick round checked={selected} />
      <Stack gap="none" grow>
        <Row wrap gap="none" justify="space-between" style={styles.names}>
          <Text variant="strong">{option.label}</Text>
          <Text variant="caption" tone="muted" style={styles.shrinks}>
            {abilitiesOf(option)}
          </Text>
        </Row>
        <Row justify="space-between">
          <Text variant="caption" tone={estimate.fee > 0 ? 'warning' : 'muted'} style={styles.shrinks}>
            {estimate.fee > 0 ? `Estimated card fee ${dollarText(estimate.fee)}` : 'No extra fee'}
          </Text>
          <Text variant="strong" tabular>
            {dollarText(estimate.total)}
          </Text>
        </Row>
      </Stack>
    </Touchable>
  );
}

const useStyles = makeStyles((theme) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: 14,
    paddingVertical: space.sm,
    borderRadius: 14,
    borderWidth: 1,
    borderColor: theme.border,
  },
  selected: {
    borderColor: theme.primary,
    backgroundColor: theme.accentLight,
    boxShadow: `inset 0 0 0 1px ${theme.primary}`,
  },
  hovered: { borderColor: theme.brandBorderStrong },
  names: { columnGap: space.sm },
  shrinks: { flexShrink: 1 },
}));
