import type { ProductBundle, ProductDetail } from '@brivel/records';
import type { BundleSelection } from '@brivel/register';
import {
  BUNDLE_PICKER_COPY,
  bundlePricingLabel,
  bundleSelectionsAreComplete,
  parseBundleRow,
  type ParsedBundle,
} from '@brivel/sale-rules';
import { Grid, Notice, plainMoney, Stack, Text, useLayout } from '@brivel/ui';
import { useMemo, useState } from 'react';
import { SheetButtons } from '../sheet-buttons';
import { BundlePage } from './bundle-page';
import { BundleRowCard } from './bundle-row-card';
import { buildRows, initialPicks, NOTHING_PICKED, selectionsOf } from './bundle-rows';

export interface BundleConfigureModalProps {
  readonly visible: boolean;
  readonly bundle: ProductBundle | null;
  /** For a product whose record has no name. */
  readonly productNames: Readonly<Record<number, string>>;
  readonly products: readonly ProductDetail[];
  readonly submitting: boolean;
  readonly isEditing?: boolean;
  readonly cannabisBusiness?: boolean;
  readonly initialSelections?: readonly BundleSelection[];
  /** Why the last confirmation was refused: the sheet covers the line on which the register says so. */
  readonly error?: string | null;
  readonly onCancel: () => void;
  readonly onConfirm: (selections: BundleSelection[]) => unknown;
}

const TWO_COLUMNS_FROM = 1100;

/** One product for each item of a bundle. The price comes from the service, once the choice is confirmed. */
export function BundleConfigureModal(props: BundleConfigureModalProps) {
  const { bundle, products } = props;
  const built = useMemo(() => {
    const parsed = parseBundleRow(bundle);
    if (!parsed) return null;
    const { rows, buildError } = buildRows(parsed, products);
    const shape = JSON.stringify(
      rows.map((row) => [row.key, row.required, row.choices.map(({ product: _, ...choice }) => choice)]),
    );
    return { parsed, rows, buildError, shape };
  }, [bundle, products]);
  if (!props.visible || !built) return null;
  // By their values: equal lists made anew must not undo the cashier's choices.
  return <OpenSheet key={built.shape + JSON.stringify(props.initialSelections ?? [])} {...props} {...built} />;
}

type OpenSheetProps = BundleConfigureModalProps & ReturnType<typeof buildRows> & { readonly parsed: ParsedBundle };

function OpenSheet({ parsed, rows, buildError, submitting, onCancel, ...props }: OpenSheetProps) {
  const { width } = useLayout();
  const [picks, setPicks] = useState(() => initialPicks(rows, props.initialSelections ?? []));
  const [expandedKey, setExpandedKey] = useState<string | null>(null);

  const choices = Object.fromEntries(rows.map((row) => [row.key, picks[row.key]?.choice]));
  const required = rows.filter((row) => row.required);
  const filled = required.filter((row) => choices[row.key]);
  const isComplete = bundleSelectionsAreComplete(rows, choices);
  const isPlainSum = parsed.pricingMode === 'SUM_MINUS_PERCENT' && parsed.discountBps === 0;

  return (
    <BundlePage
      title={parsed.name}
      submitting={submitting}
      onCancel={onCancel}
      footer={
        <>
          {props.error ? <Notice kind="error" message={props.error} /> : null}
          <Stack gap="none">
            <Text variant="heading" role="none" tabular>
              {parsed.pricingMode === 'FIXED'
                ? `${plainMoney(parsed.fixedPrice)} before tax`
                : 'Price confirmed in cart'}
            </Text>
            {props.cannabisBusiness && (
              <Text variant="caption" tone="muted">
                Purchase limits apply to each product.
              </Text>
            )}
          </Stack>
          <SheetButtons
            cancel={{ label: 'Cancel', disabled: submitting, onPress: onCancel }}
            main={{
              label: props.isEditing ? 'Update bundle' : 'Add bundle',
              busy: submitting,
              busyLabel: 'Validating…',
              disabled: !isComplete,
              onPress: () => props.onConfirm(selectionsOf(rows, picks)),
            }}
          />
        </>
      }
    >
      <Stack gap="none">
        <Text variant="strong" tone={isComplete ? 'success' : 'warning'} aria-live="polite">
          {`${filled.length}/${required.length} selected · ${isComplete ? 'Ready to add' : 'Complete required groups'}`}
        </Text>
        {!isPlainSum && <Text tone="muted">{bundlePricingLabel(parsed)}</Text>}
      </Stack>
      {buildError ? <Notice kind="error" message={buildError} /> : null}
      {required.some((row) => row.choices.length === 0) && (
        <Notice kind="warning" message={BUNDLE_PICKER_COPY.noEligibleProducts} />
      )}
      <Grid columns={width >= TWO_COLUMNS_FROM ? 2 : 1}>
        {rows.map((row) => (
          <BundleRowCard
            key={row.key}
            row={row}
            pick={picks[row.key] ?? NOTHING_PICKED}
            productNames={props.productNames}
            expanded={row.key === expandedKey}
            disabled={submitting}
            onToggle={() => setExpandedKey((open) => (open === row.key ? null : row.key))}
            onPick={(pick) => setPicks((before) => ({ ...before, [row.key]: pick }))}
          />
        ))}
      </Grid>
    </BundlePage>
  );
}
