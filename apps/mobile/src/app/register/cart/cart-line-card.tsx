import type { CartLineView } from '@brivel/register';
import { Badge, Button, Money, plainMoney, QuantityStepper, Row, space, Text, Touchable } from '@brivel/ui';
import { memo } from 'react';
import { StyleSheet, View } from 'react-native';
import { ToolButton } from './tool-button';

type LineHandler = (lineId: string) => unknown;

export interface CartLineHandlers {
  readonly onIncreaseLine: LineHandler;
  readonly onDecreaseLine: LineHandler;
  readonly onRemoveLine: LineHandler;
  readonly onEditCartLine?: LineHandler;
  readonly onReuseSpecial?: LineHandler;
  readonly onOpenLineDiscount?: LineHandler;
  readonly onPrintCartLineLabel?: LineHandler;
}

interface CartLineCardProps extends CartLineHandlers {
  readonly line: CartLineView;
  readonly reuseSpecialBusy: boolean;
  readonly isSingleUnitSpecial: boolean;
}

export const CartLineCard = memo(function CartLineCard({ line, ...props }: CartLineCardProps) {
  const { onEditCartLine, onReuseSpecial, onOpenLineDiscount, onPrintCartLineLabel, isSingleUnitSpecial } = props;
  const { lineId, name, lineType, discountLabel } = line;
  const isBundled = lineType === 'bundle_parent' || lineType === 'bundle_child';
  const discountVerb = discountLabel ? 'Edit' : 'Add';

  return (
    <View role="group" aria-label={name} style={[styles.card, lineType === 'bundle_child' && styles.inBundle]}>
      {line.editable && onEditCartLine ? (
        <Touchable onPress={() => onEditCartLine(lineId)} style={styles.body}>
          <LineFigures line={line} />
        </Touchable>
      ) : (
        <View style={styles.body}>
          <LineFigures line={line} />
        </View>
      )}
      {onReuseSpecial && (
        <Button
          variant="secondary"
          icon="gift"
          label="Reuse special"
          aria-label={`Reuse special for ${name}`}
          disabled={props.reuseSpecialBusy}
          onPress={() => onReuseSpecial(lineId)}
          style={styles.remark}
        />
      )}
      {isSingleUnitSpecial || discountLabel ? (
        <Row wrap gap="xs" style={styles.remark}>
          {isSingleUnitSpecial && <Badge label="Only 1 allowed" tone="warning" />}
          {discountLabel ? (
            <Text variant="label" tone="success">
              {discountLabel}
            </Text>
          ) : null}
        </Row>
      ) : null}
      <View style={styles.controls}>
        <QuantityStepper
          label={`Quantity of ${name}`}
          value={line.quantity}
          onDecrease={() => props.onDecreaseLine(lineId)}
          onIncrease={() => props.onIncreaseLine(lineId)}
          style={styles.stepper}
        />
        {/* Beside a weight they may have no room. They then move down together. */}
        <View style={styles.tools}>
          {onPrintCartLineLabel && lineType !== 'custom' && (
            <ToolButton icon="label" label="Label" onPress={() => onPrintCartLineLabel(lineId)} />
          )}
          {onOpenLineDiscount && !isBundled && (
            <ToolButton
              icon="percent"
              label={`${discountVerb} discount`}
              aria-label={`${discountVerb} discount for ${name}`}
              tone={discountLabel ? 'success' : 'muted'}
              onPress={() => onOpenLineDiscount(lineId)}
            />
          )}
          {/* Last, as far from "+" as can be. */}
          <ToolButton icon="trash" label="Remove" onPress={() => props.onRemoveLine(lineId)} />
        </View>
      </View>
    </View>
  );
});

function LineFigures({ line }: { readonly line: CartLineView }) {
  // The bundle's own line has the price of all its parts.
  const tone = line.lineType === 'bundle_child' ? 'muted' : 'default';
  const remarks = [line.modifierSummary, line.note].filter((remark) => remark !== undefined);
  return (
    <>
      <View style={styles.words}>
        <Text variant="strong" tone={tone}>
          {line.name}
        </Text>
        {remarks.map((remark, index) => (
          <Text key={index} variant="caption" tone="muted">
            {remark}
          </Text>
        ))}
      </View>
      {/* Without options and a note a short name has one line, and the figures take no second one either. */}
      <View style={remarks.length === 0 && styles.figuresInLine}>
        <Money plain amount={line.lineTotal} variant="strong" tone={tone} />
        <Text variant="caption" tone="muted" align="right" tabular>{`${plainMoney(line.unitDisplay)} each`}</Text>
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  card: { paddingBottom: space.sm },
  inBundle: { marginLeft: space.xl },
  body: {
    flexDirection: 'row',
    gap: space.md,
    paddingHorizontal: space.lg,
    paddingTop: space.sm,
    paddingBottom: space.xs,
    // The list clips its rows, so the focus ring lies inside.
    outlineOffset: -3,
  },
  words: { flexGrow: 1, flexShrink: 1 },
  // They give way to a long name first, and then stand one above the other.
  figuresInLine: {
    flexDirection: 'row-reverse',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    alignContent: 'flex-start',
    columnGap: space.md,
    flexShrink: 1000,
    minWidth: 112,
  },
  remark: { marginHorizontal: space.lg, marginBottom: space.xs },
  // The last button's own padding brings its word to the margin.
  controls: { flexDirection: 'row', flexWrap: 'wrap', paddingLeft: space.lg, paddingRight: space.lg - space.xs },
  stepper: { gap: 0 },
  tools: { flexDirection: 'row', marginLeft: 'auto' },
});
