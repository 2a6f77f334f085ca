/*
 * Asks for a product's strain tag in a sheet and saves the choice through a flow. Becoming visible
 * opens the flow for the product, which loads the tags and the one already assigned. Saving hands
 * the flow the whole target, and the host learns of success through `onSaved`, after which it has
 * to hide the sheet.
 */
import { Button, Notice, Row, Sheet, Spinner, Text } from '@brivel/ui';
import { useLayoutEffect } from 'react';
import { StyleSheet } from 'react-native';
import { useFlow } from '../../common';
import { Eyebrow } from '../eyebrow';
import { RadioList } from '../radio-list';
import { SummaryBox } from '../summary-box';
import { createStrainTagFlow, type StrainTagTarget } from './strain-tag-flow';

interface ProductStrainTagModalProps extends StrainTagTarget {
  readonly visible: boolean;
  readonly productName: string;
  readonly onClose: () => void;
}

/**
 * Used for a tag whose colour is missing or empty, so each row has its bar.
 */
const DEFAULT_TAG_COLOR = '#2563eb';

/** Gives a cannabis product the one strain tag without which it can't be sold. It never closes itself. */
export function ProductStrainTagModal({ visible, productName, onClose, ...target }: ProductStrainTagModalProps) {
  const [flow, { definitions, tagId, loading, saving, error }] = useFlow(createStrainTagFlow);
  // A null menu doesn't stop the tags from loading and being picked, but it disables saving and
  // shows a notice saying why.
  const { productId, menuId } = target;
  // The function returned by `open` becomes the effect's cleanup, so hiding the sheet, switching
  // product or unmounting cancels that opening. A layout effect runs before the screen is painted,
  // which lets the flow clear the previous product's choice and error before the sheet is seen.
  useLayoutEffect(() => (visible ? flow.open(productId) : undefined), [flow, visible, productId]);

  return (
    <Sheet
      visible={visible}
      keepOnTapOutside
      eyebrow={<Eyebrow tone="primary">New Mexico compliance</Eyebrow>}
      title="Select a strain tag"
      closeLabel="Close strain tag selection"
      onClose={onClose}
      footer={
        <>
          <Notice kind="error" message={error} />
          {menuId === null && <Notice kind="error" message="A loaded menu is required to save this tag." />}
          <Row align="stretch">
            <Button large variant="secondary" label="Cancel" disabled={saving} onPress={onClose} />
            <Button
              large
              label={saving ? 'Saving...' : 'Save tag & add'}
              disabled={tagId === null || menuId === null || loading || saving}
              onPress={() => void flow.save(target)}
              style={styles.fill}
            />
          </Row>
        </>
      }
    >
      <SummaryBox heading="PRODUCT">{productName}</SummaryBox>
      <Text tone="muted">Choose the single strain tag that best describes this product.</Text>
      {loading && <Spinner />}
      {!loading && !error && definitions.length === 0 && <Text>No active strain tags are available.</Text>}
      <RadioList
        label="Strain tag"
        options={definitions.map(({ id, displayName, color }) => ({
          value: id,
          label: displayName ?? '',
          color: color || DEFAULT_TAG_COLOR,
        }))}
        value={tagId}
        onChange={flow.select}
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
