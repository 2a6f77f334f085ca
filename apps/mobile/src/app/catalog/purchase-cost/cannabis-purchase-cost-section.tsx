/*
 * Lays out the purchase-cost form of one batch together with the computed totals, any error and
 * the earlier revisions. The draft and the requests belong to the flow passed in; this code
 * derives from its state whether the form is saved, whether a preview can be shown and which
 * buttons are usable. The field groups write to the flow, the new state comes back as props, and
 * the summary follows from it. Only the history's open or closed state is kept here.
 */
import type { PurchaseCostRevision } from '@brivel/api';
import type { PurchaseCostPreview } from '@brivel/cannabis';
import {
  AmountRow,
  Badge,
  Button,
  Card,
  Divider,
  Grid,
  Notice,
  plainMoney,
  Row,
  Stack,
  Text,
  useLayout,
} from '@brivel/ui';
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { Eyebrow } from '../eyebrow';
import { AmountFields, InvoiceFields, QuantityFields, type CostFormProps } from './cost-fields';
import { Disclosure } from './disclosure';
import { isReady, NOT_AVAILABLE, previewOf } from './purchase-cost-flow';

/** The form of a batch's cost, with what follows from it and what was saved before. */
export function CannabisPurchaseCostSection({ menuId, ...form }: CostFormProps & { readonly menuId: number | null }) {
  // `busy` comes from the host and can be true while `saving` is false, for example while the
  // product is being added.
  const { flow, state, busy } = form;
  const { view, loading, saving } = state;
  const { isTablet } = useLayout();
  const ready = isReady(state);
  // Null until a view has loaded, because the sale unit comes from the view. The save button needs
  // a preview, so details typed during the first load can't be sent before it ends.
  const preview = previewOf(state);
  // A failed save is shown ahead of a failed load; one notice serves both.
  const error = state.saveError ?? state.loadError;
  const saveLabel = ready ? 'Purchase amount saved' : 'Save purchase amount';
  // Shared by the retry button, shown while there is no view, and the reload button, shown once
  // there is one. Reloading keeps a draft that has been edited, so neither button throws away
  // typed details.
  const reload = { variant: 'secondary', disabled: busy || loading, onPress: () => void flow.reload() } as const;

  return (
    <Card>
      <Row justify="space-between">
        <Stack gap="none">
          <Eyebrow>STORE COST</Eyebrow>
          <Text variant="subheading" role="heading">
            Purchase amount
          </Text>
        </Stack>
        <Badge tone={ready ? 'success' : 'warning'} label={ready ? 'Saved' : 'Not saved'} />
      </Row>
      <Text tone="muted">Record what you paid your supplier for this batch.</Text>
      {loading && <Notice message="Loading saved cost. You can start entering the purchase details." />}
      <Grid columns={isTablet ? 2 : 1} gap="lg">
        <AmountFields {...form} />
        <QuantityFields {...form} />
      </Grid>
      <InvoiceFields {...form} menuId={menuId} />
      {preview && view && <CostSummary {...preview} saleUnit={view.saleUnit} />}
      {error ? (
        <Notice kind={error === NOT_AVAILABLE ? 'info' : 'error'} message={error}>
          {!view && (
            <Button {...reload} aria-label="Retry loading purchase cost" label={loading ? 'Checking…' : 'Try again'} />
          )}
        </Notice>
      ) : null}
      <Row wrap>
        <Button
          aria-label="Save purchase cost"
          label={saving ? 'Saving…' : saveLabel}
          disabled={busy || loading || !preview || ready}
          onPress={() => void flow.save()}
          style={styles.grow}
        />
        {view && <Button {...reload} label="Reload saved cost" style={!isTablet && styles.grow} />}
      </Row>
      {view?.history?.length ? <History revisions={view.history} /> : null}
    </Card>
  );
}

/** A gram may cost a fraction of a cent. */
const unitMoney = (amount: number) => `$${amount.toFixed(4)}`;

/**
 * Shows the flow's preview, not a saved amount, so it changes as the form is typed. The sellable
 * quantity is cut to six decimals and turned back into a number to drop trailing zeros: 453.59237
 * becomes "453.592370" and is shown as 453.59237.
 */
function CostSummary({
  totalCost,
  unitCost,
  saleQuantity,
  saleUnit,
}: PurchaseCostPreview & { readonly saleUnit: string }) {
  const unit = saleUnit.toLowerCase();
  return (
    <Stack gap="sm">
      <Divider />
      <AmountRow plain emphasis="strong" label="Total acquisition cost" amount={totalCost} />
      <AmountRow
        label={`Cost per ${saleUnit === 'EACH' ? 'item / package' : unit}`}
        note={`For ${Number(saleQuantity.toFixed(6))} ${unit} of sellable stock`}
        value={unitMoney(unitCost)}
      />
    </Stack>
  );
}

/**
 * Joins the parts with dots and leaves out an empty invoice reference, so no separator is left
 * dangling. A unit cost of 0.0125 per GRAM reads "$0.0125 / gram", where two decimals would lose
 * part of the price.
 */
function historyLine({ savedAt, totalCost, unitCost, saleUnit, details }: PurchaseCostRevision): string {
  const date = new Date(savedAt).toLocaleDateString();
  const perUnit = `${unitMoney(unitCost)} / ${saleUnit.toLowerCase()}`;
  return [date, `${plainMoney(totalCost)} total`, perUnit, details.invoiceReference].filter(Boolean).join(' · ');
}

/**
 * Starts closed, and shows the revisions in the order they arrive in.
 */
function History({ revisions }: { readonly revisions: readonly PurchaseCostRevision[] }) {
  const [open, setOpen] = useState(false);
  return (
    <Disclosure title={`Purchase history · ${revisions.length}`} open={open} onToggle={setOpen}>
      {revisions.map((revision) => (
        <Text key={revision.id} tabular>
          {historyLine(revision)}
        </Text>
      ))}
    </Disclosure>
  );
}

const styles = StyleSheet.create({ grow: { flexGrow: 1 } });
