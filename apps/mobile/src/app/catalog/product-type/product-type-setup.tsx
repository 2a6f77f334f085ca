import { Badge, Button, Card, Notice, Row, Stack, Text, useLayout } from '@brivel/ui';
import { RadioList } from '../radio-list';
import { SummaryBox } from '../summary-box';
import { RLD_PURCHASE_LIMIT_CATEGORIES } from './product-type';
import type { PurchaseLimitState } from './purchase-limit-setup';

interface ProductTypeSetupProps extends Pick<PurchaseLimitState, 'value' | 'saved' | 'loading' | 'loadError'> {
  readonly productType: string;
  readonly disabled: boolean;
  readonly onChange: (value: string) => void;
  readonly onRetry: () => void;
}

/** Asks for the category of a product type, as long as the store has none for it. */
export function MobileRldProductTypeSetup({ productType, disabled, ...setup }: ProductTypeSetupProps) {
  const { isWide } = useLayout();
  if (setup.saved) return null;
  if (setup.loading) return <Text tone="muted">Loading saved purchase-limit category…</Text>;
  if (setup.loadError) {
    return (
      <Stack gap="sm">
        <Notice kind="error" message={setup.loadError} />
        <Button variant="secondary" label="Retry loading category" disabled={disabled} onPress={setup.onRetry} />
      </Stack>
    );
  }
  return (
    <Card>
      <Row justify="space-between">
        <Text variant="subheading">Purchase-limit category</Text>
        <Badge tone="warning" label="Required" />
      </Row>
      <SummaryBox heading="RLD product type">{productType}</SummaryBox>
      <RadioList
        label="Purchase-limit category"
        columns={isWide ? 2 : 1}
        options={RLD_PURCHASE_LIMIT_CATEGORIES}
        value={setup.value}
        disabled={disabled}
        onChange={setup.onChange}
      />
      <Text variant="caption" tone="muted">
        Choose a purchase-limit category before saving. This connection applies to matching products in this store and
        future imports.
      </Text>
    </Card>
  );
}
