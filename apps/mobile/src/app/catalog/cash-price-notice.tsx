import { DEFAULT_CASH_PRICE_DISCLAIMER } from '@brivel/catalog';
import { Text } from '@brivel/ui';
import { memo } from 'react';
import { StyleSheet } from 'react-native';

export const CashPriceNotice = memo(function CashPriceNotice({ disclaimer }: { readonly disclaimer?: string | null }) {
  return (
    <Text variant="caption" tone="muted" style={styles.notice}>
      <Text variant="eyebrow" tone="default" style={styles.label}>
        Cash price
      </Text>
      {'  '}
      <Text>{disclaimer || DEFAULT_CASH_PRICE_DISCLAIMER}</Text>
    </Text>
  );
});

const styles = StyleSheet.create({
  notice: { fontSize: 13, lineHeight: 18 },
  label: { textTransform: 'uppercase' },
});
