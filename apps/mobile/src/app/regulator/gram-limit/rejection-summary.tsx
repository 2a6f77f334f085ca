import type { MetadataGapSalePreview } from '@brivel/api';
import type { CannabisGramLimitError } from '@brivel/regulator';
import { Grid, makeStyles, Notice, space, Stack, Text, useLayout } from '@brivel/ui';
import { gramsText } from './reported-amounts';

export interface RejectionSummaryProps {
  readonly error: CannabisGramLimitError;
  readonly orderId: number | null;
  readonly preview: MetadataGapSalePreview | null;
}

function Total({
  label,
  value,
  danger,
}: {
  readonly label: string;
  readonly value: string;
  readonly danger?: boolean;
}) {
  const styles = useStyles();
  return (
    <Stack gap="none" role="group" aria-label={label} style={styles.total}>
      <Text variant="label" tone="muted">
        {label}
      </Text>
      <Text variant="heading" role="none" tabular tone={danger ? 'danger' : 'default'}>
        {value}
      </Text>
    </Stack>
  );
}

/** What the regulator refused, and the ways on. */
export function RejectionSummary({ error, orderId, preview }: RejectionSummaryProps) {
  const { isTablet } = useLayout();
  return (
    <>
      <Text>
        RLD rejected this sale. The payment was not recorded. Correct the affected product in RLD / DAV2I, or contact
        RLD support, before retrying normal checkout.
      </Text>
      <Grid columns={isTablet ? 4 : 2} gap="sm">
        <Total label="Brivel order" value={gramsText(preview?.localOrderGrams)} />
        <Total label="RLD total" value={gramsText(preview?.reportedRldGrams ?? error.currentGrams)} danger />
        <Total label="Allowed" value={gramsText(error.limitGrams)} />
        <Total label="Over by" value={gramsText(Math.max(0, error.currentGrams - error.limitGrams))} danger />
      </Grid>
      {orderId !== null && (
        <Notice title={`How to finish payment for saved order #${orderId}`}>
          <Text>1. Review the split and get manager authorization if the gap sale is eligible.</Text>
          <Text>2. Open the saved order and tap Charge saved order. Authorization alone does not collect payment.</Text>
          <Text>3. Finish the tender and confirm the order shows Paid. Do not create a second order.</Text>
        </Notice>
      )}
      <Notice kind="warning" title="Fix the affected product metadata in RLD / DAV2I">
        <Stack gap="sm">
          <Text>
            Update the package content and THC potency fields for the affected product in RLD / DAV2I, then return here
            and tap Refresh RLD inventory. Brivel cannot change these RLD values during checkout.
          </Text>
          <Text>
            If you cannot update the record, or it already looks correct, contact RLD / DAV2I support and provide the
            inventory ID and barcode below. Do not change the Brivel amount to match incorrect RLD data.
          </Text>
        </Stack>
      </Notice>
    </>
  );
}

const useStyles = makeStyles((theme) => ({
  total: { flexGrow: 1, padding: space.md, borderRadius: theme.radiusLg, backgroundColor: theme.surfaceAlt },
}));
