/*
 * Puts the purchase-cost form in a sheet that stands between choosing a product and adding it. The
 * flow created here holds the draft and does the loading and saving, while the host does the
 * adding and decides what closing, skipping and continuing mean. Saving the cost doesn't move on
 * by itself: it makes the flow ready, which replaces the skip button's offer with an enabled
 * continue button.
 */
import { brivelApi, type PurchaseCostView } from '@brivel/api';
import { productManufacturer, productMenuId } from '@brivel/catalog';
import { numberOr } from '@brivel/core/values';
import type { ProductDetail } from '@brivel/records';
import { Button, IconButton, Notice, plainMoney, Row, Sheet, Stack, Text } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { useRunningFlow } from '../../common';
import { Eyebrow } from '../eyebrow';
import { CannabisPurchaseCostSection } from './cannabis-purchase-cost-section';
import { createCannabisPurchaseCost, isReady } from './purchase-cost-flow';

interface PurchaseCostModalProps {
  readonly product: ProductDetail;
  readonly storeId: number;
  /** Without one the prompt reads the saved cost itself. */
  readonly initial: PurchaseCostView | null;
  /** The line is being added. */
  readonly submitting?: boolean;
  /**
   * The host's own failure, shown in the footer. Failures to load or save the cost live in the
   * flow's state and appear inside the section.
   */
  readonly error?: string | null;
  readonly onClose: () => void;
  /**
   * Reachable only while the form matches a saved cost and nothing is being saved or added.
   */
  readonly onContinue: () => void;
  /**
   * Offered only until the cost is saved.
   */
  readonly onSkip: () => void;
}

/** Asks what a batch cost before its product is added. Each product and store needs a key of its own. */
export function CannabisPurchaseCostModal({
  product,
  storeId,
  initial,
  submitting = false,
  ...host
}: PurchaseCostModalProps) {
  // The manufacturer goes in as the default vendor. A null `initial` makes the flow begin in its
  // loading state, with a draft that can already be filled in.
  const [flow, state] = useRunningFlow(() =>
    createCannabisPurchaseCost(
      brivelApi.cannabisCompliance,
      storeId,
      product.id,
      initial,
      productManufacturer(product),
    ),
  );
  // Editing a field after saving turns this false again, so continuing needs another save or the
  // saved values typed back.
  const ready = isReady(state);
  // Covers both the host adding the line and the flow saving the cost. Either one locks the
  // fields, the close button and both footer buttons, so the sheet can't be left halfway through a
  // request.
  const busy = submitting || state.saving;

  return (
    <Sheet
      visible
      width="full"
      eyebrow={<Eyebrow tone="primary">STORE PURCHASE</Eyebrow>}
      title="Purchase amount"
      onClose={busy ? undefined : host.onClose}
      closeLabel={null}
      actions={
        <IconButton icon="close" tone="muted" label="Close purchase amount" disabled={busy} onPress={host.onClose} />
      }
      footer={
        <>
          <Notice kind="error" message={host.error} />
          <Text variant="label" tone={ready ? 'success' : 'muted'}>
            {ready
              ? 'Purchase amount saved for this batch.'
              : 'Enter the supplier cost, or skip for now and add it later.'}
          </Text>
          <Row align="stretch">
            {!ready && (
              <Button
                large
                variant="danger"
                label="Skip for now"
                aria-label="Skip purchase cost for now"
                disabled={busy}
                onPress={host.onSkip}
              />
            )}
            <Button
              large
              label={submitting ? 'Adding…' : 'Continue & add'}
              aria-label="Continue and add product"
              disabled={busy || !ready}
              onPress={host.onContinue}
              style={styles.fill}
            />
          </Row>
        </>
      }
    >
      <Stack gap="none">
        <Text variant="subheading">{product.name}</Text>
        <Text tone="muted">
          {`Selling price: ${plainMoney(numberOr(product.basePrice, 0))}. Record your supplier purchase separately below.`}
        </Text>
      </Stack>
      <CannabisPurchaseCostSection flow={flow} state={state} busy={busy} menuId={productMenuId(product)} />
    </Sheet>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
