import { Button, IconButton, makeStyles, Notice, Row, Sheet, sizes, space, Stack, Text, useLayout } from '@brivel/ui';
import { useEffect } from 'react';
import { View } from 'react-native';
import { useRunningFlow } from '../../common';
import { Eyebrow } from '../eyebrow';
import { productCount } from '../product-count';
import { createBulkEditFlow } from './bulk-edit-flow';
import { ManufacturerField, PriceField, QuantityField, ReasonField, StrainTagField, UnitField } from './bulk-fields';
import { bulkFormProblem, type CatalogPlace } from './bulk-form';
import { useManagerPriceApproval } from './use-manager-price-approval';

interface BulkEditorProps extends CatalogPlace {
  readonly visible: boolean;
  readonly productIds: readonly number[];
  readonly onClose: () => void;
  /** Every change has gone through. It is awaited. */
  readonly onSaved: () => unknown;
}

/** Changes the chosen fields of many products at once. Each opening, and each new selection, starts blank. */
export function BulkCannabisProductEditor(props: BulkEditorProps) {
  return props.visible ? <OpenEditor key={props.productIds.join()} {...props} /> : null;
}

function OpenEditor({ productIds, storeId, menuId, onClose, onSaved }: BulkEditorProps) {
  const styles = useStyles();
  const inColumns = useLayout().width >= sizes.page;
  const { requestApproval, managerPriceApprovalModal } = useManagerPriceApproval();
  const [flow, state] = useRunningFlow(() => createBulkEditFlow(productIds, requestApproval));
  useEffect(() => flow.followMenu(menuId), [flow, menuId]);

  const { busy, error } = state;
  const title = `Update ${productCount(state.productIds.length)}`;
  const problem = bulkFormProblem(state.form, state.productIds, { storeId, menuId });
  const apply = () => void flow.apply({ storeId, menuId }, onSaved);
  const fields = { flow, state };

  return (
    <Sheet
      visible
      width="full"
      eyebrow={<Eyebrow tone="primary">BULK CANNABIS EDIT</Eyebrow>}
      title={title}
      subtitle="Only enabled fields change. Everything else stays exactly as it is."
      onClose={busy ? undefined : onClose}
      closeLabel={null}
      actions={
        <IconButton icon="close" tone="muted" label="Close bulk product editor" disabled={busy} onPress={onClose} />
      }
      footer={
        <>
          <Notice kind="error" message={error} />
          {!error && problem && (
            <Text variant="label" tone="muted" aria-live="polite">
              {problem}
            </Text>
          )}
          <Row>
            <Button large variant="secondary" label="Cancel" disabled={busy} onPress={onClose} />
            <Button large label={title} disabled={problem !== null} busy={busy} onPress={apply} style={styles.fill} />
          </Row>
        </>
      }
    >
      <View style={styles.banner}>
        <Text variant="display" tone="primary" tabular>
          {state.productIds.length}
        </Text>
        <Stack gap="none" grow>
          <Text variant="strong">Selected products</Text>
          <Text variant="caption" tone="muted">
            Enable only what should match. Different prices and every unchecked value stay unchanged.
          </Text>
        </Stack>
      </View>
      <Stack gap="md" style={inColumns && styles.columns}>
        <Stack gap="md" grow={inColumns}>
          <ManufacturerField {...fields} />
          <PriceField {...fields} />
        </Stack>
        <Stack gap="md" grow={inColumns}>
          <StrainTagField {...fields} />
          <QuantityField {...fields} />
          <UnitField {...fields} />
          <ReasonField {...fields} onDone={apply} />
        </Stack>
      </Stack>
      {managerPriceApprovalModal}
    </Sheet>
  );
}

const useStyles = makeStyles((theme) => ({
  fill: { flex: 1 },
  columns: { flexDirection: 'row', alignItems: 'flex-start' },
  banner: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.lg,
    paddingHorizontal: 20,
    paddingVertical: space.md,
    borderRadius: theme.radiusXl,
    backgroundColor: theme.accentLight,
  },
}));
