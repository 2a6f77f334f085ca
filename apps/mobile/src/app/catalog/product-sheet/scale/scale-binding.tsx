/*
 * Draws the scale's row under the quantity and ties the scale's life to that of the component.
 * Each render passes the current props to the scale, and the store's state comes back through
 * scaleRowOf as an offer, a status or nothing. An offer is drawn with buttons to accept the weight
 * or go manual, and a status as a line of text, sometimes with a link back to the offer. The
 * parent reaches in only through the ref, to announce a change by hand.
 */
import { useStore } from '@brivel/core';
import {
  Button,
  Icon,
  IconTile,
  LinkButton,
  Row,
  space,
  Stack,
  Text,
  toneColor,
  toneTint,
  Touchable,
  sizes,
  useLayout,
  useTheme,
} from '@brivel/ui';
import { useImperativeHandle, useLayoutEffect, type Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import { useFlowInstance } from '../../../common';
import { Eyebrow } from '../../eyebrow';
import { createProductScale, type ScaleContext } from './product-scale';
import { scaleRowOf, type ScaleOffer } from './scale-row';

export interface ScaleBindingHandle {
  /** To be called before every change of the quantity by hand, or the next reading would undo it. */
  readonly markManualOverride: () => void;
}

function useProductScale(context: ScaleContext) {
  const scale = useFlowInstance(() => createProductScale());
  // Layout effects run in the order they are written, so the scale is subscribed to before follow
  // can start a session. Its cleanup forgets the followed key, so follow begins a new cycle after
  // a remount.
  useLayoutEffect(() => scale.start(), [scale]);
  // The context is gathered from the props into a new object, so this can run after any render.
  // That is cheap: follow stores the newest callbacks and begins a new cycle only when the
  // visibility, the product's id or sale fields, the store or the station differ.
  useLayoutEffect(() => scale.follow(context), [scale, context]);
  return [scale, scaleRowOf(useStore(scale, (whole) => whole))] as const;
}

/** The scale's state under the quantity, and the offer to take its weight. */
export function MobileProductScaleBinding({ ref, ...context }: ScaleContext & { ref?: Ref<ScaleBindingHandle> }) {
  const [scale, row] = useProductScale(context);
  useImperativeHandle(ref, () => ({ markManualOverride: scale.markManualOverride }), [scale]);
  // The hooks above still run without a row, so the scale keeps being read and a later reading can
  // bring the row up.
  if (!row) return null;
  if (row.kind === 'offer') {
    // Going manual keeps the quantity and turns the offer into a status line; accepting sets the
    // quantity at once.
    return <WeightOffer {...row} onManual={scale.markManualOverride} onUse={scale.acceptDetectedWeight} />;
  }

  const tone = row.isWarning ? 'warning' : 'muted';
  return (
    <Row wrap gap="none">
      <Row grow style={styles.words}>
        <Icon name="scale" tone={tone} size={18} />
        <Stack gap="none" grow>
          <Text variant="label" tone={tone} tabular>
            {row.text}
          </Text>
          {row.explanation && (
            <Text variant="caption" tone={tone}>
              {row.explanation}
            </Text>
          )}
        </Stack>
      </Row>
      {row.canReview && <LinkButton label="Review detected weight" onPress={scale.reviewDetectedWeight} />}
    </Row>
  );
}

/**
 * Takes the offer's fields as they are, so the words and the formatted quantity are made in
 * scaleRowOf and not here.
 */
interface WeightOfferProps extends ScaleOffer {
  readonly onManual: () => void;
  readonly onUse: () => void;
}

function WeightOffer({ isWarning, reading, prompt, quantity, onManual, onUse }: WeightOfferProps) {
  const theme = useTheme();
  const { isTablet } = useLayout();
  const tone = isWarning ? 'warning' : 'success';
  // One colour serves the border and the accept button's fill, so a warning offer differs from a
  // normal one in both.
  const color = toneColor(theme, tone);
  return (
    <View
      aria-live="polite"
      style={[styles.offer, isTablet && styles.inLine, { borderColor: color, backgroundColor: toneTint(theme, tone) }]}
    >
      <Row gap="md" grow={isTablet}>
        {isTablet && <IconTile name="scale" tone={tone} size={48} />}
        <Stack gap="none" grow>
          <Row align="baseline">
            <Eyebrow tone={tone}>Weight detected</Eyebrow>
            <Text variant="heading" role="none" tabular>
              {reading}
            </Text>
          </Row>
          <Text variant="caption">{prompt}</Text>
        </Stack>
      </Row>
      <Row>
        <Button variant="secondary" label="Enter manually" aria-label="Enter quantity manually" onPress={onManual} />
        <Touchable
          aria-label={`Use detected weight, ${quantity}`}
          accessibilityHint="Sets the quantity for this item"
          onPress={onUse}
          style={[styles.use, { backgroundColor: color }]}
          hoverStyle={styles.hovered}
          pressStyle={styles.pressed}
        >
          <Text bold tabular style={{ color: theme.surface }}>{`Use ${quantity}`}</Text>
        </Touchable>
      </Row>
    </View>
  );
}

/**
 * The least width of the words lets the review link wrap below them on a narrow screen instead of
 * squeezing them.
 */
const styles = StyleSheet.create({
  words: { minWidth: 220 },
  offer: { gap: space.sm, padding: space.md, borderRadius: 14, borderWidth: 1 },
  inLine: { flexDirection: 'row', alignItems: 'center' },
  use: {
    flexGrow: 1,
    minHeight: sizes.touch,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.lg,
    borderRadius: 12,
  },
  hovered: { opacity: 0.96 },
  pressed: { opacity: 0.75 },
});
