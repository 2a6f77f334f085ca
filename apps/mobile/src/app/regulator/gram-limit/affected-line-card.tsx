import type { MetadataGapLine } from '@brivel/api';
import { Badge, Button, Card, Divider, Grid, Row, Stack, Text, useLayout } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { amountText, gramsText, NOT_REPORTED, potencyText } from './reported-amounts';

export interface AffectedLineCardProps {
  readonly line: MetadataGapLine;
  readonly onRemoveOrReplace?: () => void;
  readonly onDecreaseQuantity?: () => void;
}

function Metadata({ label, value }: { readonly label: string; readonly value: string }) {
  return (
    <Row gap="lg" align="flex-start" justify="space-between">
      <Text tone="muted">{label}</Text>
      {/* Support asks for the id and the barcode. */}
      <Text variant="strong" align="right" tabular selectable style={styles.value}>
        {value}
      </Text>
    </Row>
  );
}

/** One product for which the regulator counts more grams than the package holds, and how it came to that. */
export function AffectedLineCard({ line, onRemoveOrReplace, onDecreaseQuantity }: AffectedLineCardProps) {
  const { isTablet } = useLayout();
  const { orderQuantity, thcMgPerPackage, thcMgPerGram } = line;
  const localAmount = amountText(line.localPackageAmount, line.localPackageUnit);
  const impliedWeight = gramsText(line.rldInferredWeight);
  const decrease = orderQuantity > 1 ? onDecreaseQuantity : undefined;
  return (
    <Card role="group" aria-label={line.productName}>
      <Row wrap justify="space-between">
        <Text variant="subheading" style={styles.name}>
          {line.productName}
        </Text>
        <Badge label="UPDATE IN RLD / DAV2I" tone="danger" />
      </Row>
      <Stack gap="none">
        <Text>{`Brivel: ${orderQuantity} × ${localAmount}`}</Text>
        <Text variant="strong" tone="danger">
          {`RLD calculation: ${orderQuantity} × ${impliedWeight} = ${gramsText(line.calculatedLineGrams)}`}
        </Text>
      </Stack>
      <Divider />
      <Stack gap="xs">
        <Metadata label="RLD inventory ID" value={String(line.rldInventoryId ?? NOT_REPORTED)} />
        <Metadata label="Barcode" value={line.barcode || NOT_REPORTED} />
        <Metadata label="Brivel package amount" value={localAmount} />
        <Metadata label="RLD package content" value={amountText(line.rldPackageAmount, line.rldPackageUnit)} />
        <Metadata label="RLD THC / gram" value={potencyText(thcMgPerGram, 'mg/g')} />
        <Metadata label="RLD THC / package" value={potencyText(thcMgPerPackage, 'mg')} />
        <Metadata label="RLD implied weight" value={impliedWeight} />
      </Stack>
      {thcMgPerPackage !== null && thcMgPerGram !== null && (
        <Text tone="muted">
          {`${thcMgPerPackage} mg/package ÷ ${thcMgPerGram} mg/g = ${impliedWeight}. This is RLD / DAV2I-owned metadata. Correct the product in RLD / DAV2I or contact RLD support; changing Brivel's package amount will not fix it.`}
        </Text>
      )}
      {(onRemoveOrReplace || decrease) && (
        <Grid columns={isTablet ? 2 : 1} gap="sm">
          {onRemoveOrReplace && <Button variant="danger" label="Remove / replace" onPress={onRemoveOrReplace} />}
          {decrease && <Button variant="secondary" label="Reduce order quantity" onPress={decrease} />}
        </Grid>
      )}
    </Card>
  );
}

const styles = StyleSheet.create({ name: { flexShrink: 1 }, value: { flex: 1, minWidth: 0 } });
