/*
 * Draws the product sheet from the flow's state and sends presses back to the flow. Each render
 * derives the facts from the state once and passes them down, so the header, hindrance, quantity
 * bar, body and buttons agree with each other. The parts that need a full product share one view
 * object, which is null during loading or without facts. The sheet also owns the handle of the
 * scale binding, because a quantity can be set by hand both in the footer and in the body.
 */
import { rldProductName, withRldCannabisAliases } from '@brivel/cannabis';
import { useStore, useTranslation } from '@brivel/core';
import { BusyState, Button, EmptyState, FORM_SCROLLING, Notice, Row, Sheet, space, Text, useLayout } from '@brivel/ui';
import { memo, useRef, type ReactNode, type Ref } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import type { ProductSheetFlow } from './product-sheet-flow';
import { QuantityBar } from './quantity-bar';
import type { ScaleBindingHandle } from './scale/scale-binding';
import { SheetBody } from './sheet-body';
import { isWaiting, sheetFacts, type SheetFacts } from './sheet-facts';
import { SheetHeader } from './sheet-header';
import type { SheetState } from './sheet-state';

/**
 * The flow comes from outside and has to be given its props through follow; this component just
 * reads them back from the state.
 */
interface ProductSheetProps {
  readonly flow: ProductSheetFlow;
  /** Opens the editor of a cannabis product's details. Without it the sheet has no button for that. */
  readonly onEditCannabis?: () => void;
  /** The last thing in the scrolling body. */
  readonly bodyEnd?: ReactNode;
  /**
   * Empty while there is no view, and attached to a new ScrollView when another product is shown,
   * since the product id is its key. That key also makes each product start at the top.
   */
  readonly bodyRef?: Ref<ScrollView>;
}

export const ProductSheet = memo(function ProductSheet({ flow, onEditCannabis, bodyEnd, bodyRef }: ProductSheetProps) {
  const { t } = useTranslation();
  const { gutter, isTablet, isShort } = useLayout();
  // Takes the whole state, so every change in the store renders the sheet again; memo helps
  // against renders of the parent.
  const state = useStore(flow, (whole) => whole);
  const scale = useRef<ScaleBindingHandle>(null);
  const { props } = state;
  // Has to stay below the hooks, which must run in the same order on each render. Returning null
  // also unmounts the scale binding.
  if (!props.visible) return null;

  const facts = sheetFacts(state);
  // Facts may exist while the product is still loading. The title uses them then, but the body and
  // the quantity bar wait for the full record.
  const view = facts && !props.loading ? { flow, state, facts } : null;
  const name = facts?.sheetProduct.name ?? t(props.loading ? 'common:loading' : 'productDetail:unavailable');
  const title = rldProductName(withRldCannabisAliases(facts?.cannabis), name);

  function setByHand(quantity: number | null) {
    // Marked before the quantity is set, and also for null: a half-typed text already takes over
    // from the scale, while the flow keeps its last quantity. With a fixed quantity there is no
    // binding, and the mark is skipped.
    scale.current?.markManualOverride();
    if (quantity !== null) flow.setQuantity(quantity);
  }

  return (
    <Sheet
      visible
      tall
      keepOnTapOutside
      width="page"
      scroll={false}
      title={title}
      header={<SheetHeader title={title} state={state} facts={facts} />}
      closeLabel="Close product details"
      onClose={flow.closeDetails}
      footer={
        <>
          {/* Above the quantity, so that no button moves under a finger when they appear. */}
          <Notice kind="error" message={state.error || props.externalError} />
          {view && <Hindrance {...view} />}
          <View style={[styles.foot, isTablet && isShort && styles.oneLine]}>
            {view && <QuantityBar {...view} scaleRef={scale} onByHand={setByHand} />}
            <SheetButtons flow={flow} state={state} facts={facts} />
          </View>
        </>
      }
    >
      {props.offerNotice ? (
        <Row role="alert">
          <Notice message={props.offerNotice} style={styles.fill} />
        </Row>
      ) : null}
      {props.loading && <BusyState />}
      {!props.loading && !facts && <EmptyState icon="warning" title={t('common:somethingWrong')} />}
      {view && (
        <ScrollView
          {...FORM_SCROLLING}
          key={view.facts.sheetProduct.id}
          ref={bodyRef}
          nestedScrollEnabled
          automaticallyAdjustKeyboardInsets
          // It scrolls from edge to edge, down to the footer's line.
          style={[styles.fill, { marginHorizontal: -gutter, marginBottom: -gutter }]}
          contentContainerStyle={[styles.body, { paddingHorizontal: gutter }]}
        >
          <SheetBody {...view} onWeight={setByHand} onEditCannabis={onEditCannabis} />
          {bodyEnd}
        </ScrollView>
      )}
    </Sheet>
  );
});

/** Why the add button is off. */
function Hindrance({ state, facts }: { readonly state: SheetState; readonly facts: SheetFacts }) {
  // Missing modifiers come first, so one reason shows at a time.
  if (!facts.modifiersValid) {
    return (
      <Text variant="label" tone="warning" role="alert">
        Complete the modifier selections above.
      </Text>
    );
  }
  // Hidden during the handover for the same reason as the flow's toast: the caller's cart may
  // already hold this line, and the stock would count it twice.
  if (!facts.stockError || state.submitting) return null;
  return (
    <Text variant="label" tone="danger">
      {facts.stockError}
    </Text>
  );
}

interface SheetButtonsProps {
  readonly flow: ProductSheetFlow;
  readonly state: SheetState;
  /**
   * Null when there is no product to sell. The add button is off then, but Cancel keeps working.
   */
  readonly facts: SheetFacts | null;
}

function SheetButtons({ flow, state, facts }: SheetButtonsProps) {
  const { t } = useTranslation();
  // Used for a new line only; an edited line reads "Update line", with or without paired items.
  const add = `${t('productDetail:addToCart')}${state.pairedCart ? ' + paired items' : ''}`;
  // The add button is off during any wait but looks busy only when the product is not loading, as
  // the body shows its own BusyState for that. handleAdd repeats these checks, because the
  // quantity field can submit without this button.
  return (
    <Row align="stretch" style={styles.buttons}>
      <Button large variant="secondary" label={t('common:cancel')} onPress={flow.closeDetails} />
      <Button
        large
        label={state.props.editingLineId ? 'Update line' : add}
        disabled={!facts?.isConfigured || facts.stockError !== null || isWaiting(state)}
        busy={isWaiting(state) && !state.props.loading}
        busyLabel={state.submitting ? 'Checking offer…' : undefined}
        onPress={() => void flow.handleAdd()}
        style={styles.fill}
      />
    </Row>
  );
}

/**
 * The sheet's own scrolling is off, so fill gives the ScrollView its bounded height. On a short
 * tablet oneLine puts quantity and buttons side by side, and flexGrow hands the buttons the
 * remaining width.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  foot: { gap: space.sm },
  oneLine: { flexDirection: 'row', alignItems: 'flex-end', gap: space.xl },
  buttons: { flexGrow: 1, marginTop: space.xs },
  body: { gap: 20, paddingTop: space.xs, paddingBottom: space.lg },
});
