/*
 * Draws a guest's past orders, first as a list of cards and then, for the chosen one, as a page
 * with all its lines. Details on a card calls the flow's select, which changes the state that the
 * caller passes in here as orders or selected; the back button clears it again. Nothing here keeps
 * state of its own. Currency, catalog and the two order callbacks travel down through the shared
 * props to the parts that need them.
 */
import { textOf, type UnknownRecord } from '@brivel/core/values';
import { mapSavedOrderItem, type StockedProduct } from '@brivel/sale-rules';
import {
  AmountRow,
  Badge,
  BusyState,
  Button,
  Card,
  EmptyState,
  Row,
  space,
  Stack,
  Text,
  VirtualList,
} from '@brivel/ui';
import { ScrollView, StyleSheet, View } from 'react-native';
import type { HistoryFlow, HistoryState } from './history-flow';
import { formatAmount, isNativeHistoryItemSoldOut, orderDateText, type CustomerHistoryOrder } from './history-orders';

export interface HistoryViewProps {
  /**
   * Left out, amounts are shown in US dollars.
   */
  readonly currencyCode?: string;
  /** For the "Sold out" tags. */
  readonly currentCatalog?: readonly StockedProduct[];
  /**
   * Without this callback the "Open full order" button is not drawn.
   */
  readonly onViewOrder?: (orderId: number) => void;
  /**
   * Without this callback no card or order page has a "Reorder" button.
   */
  readonly onReorder?: (orderId: number) => void;
}

interface InFlow extends HistoryViewProps {
  readonly flow: HistoryFlow;
}

interface OfOrder extends HistoryViewProps {
  readonly order: CustomerHistoryOrder;
}

/** The service lists no more than this. */
const MOST_ORDERS = 500;
/**
 * An order with seven lines shows its first three on the card; the page behind Details shows them
 * all.
 */
const PREVIEW_LINES = 3;

const keyOf = ({ id }: CustomerHistoryOrder) => String(id);

/**
 * The two text states must be ruled out first: 'failed' also has a length, and only what is left
 * is an array that can be summed and listed.
 */
export function OrderList({ orders, ...view }: InFlow & Pick<HistoryState, 'orders'>) {
  if (orders === 'loading') return <BusyState message="Loading previous orders…" />;
  if (orders === 'failed')
    return (
      <EmptyState title="History couldn’t load" message="Please try again to see this customer’s orders.">
        <Button label="Try again" aria-label="Retry purchase history" onPress={view.flow.load} />
      </EmptyState>
    );
  if (orders.length === 0)
    return <EmptyState icon="cart" title="A fresh start" message="This customer has no previous orders yet." />;

  // An order without a stated amount adds nothing, so 20, null and 5 make 25. The sum covers the
  // loaded orders, not all the guest ever spent.
  const spend = orders.reduce((sum, { totalAmount }) => sum + (totalAmount ?? 0), 0);
  // A full list of 500 may have been cut off, so the caption says so; 499 orders read "Recent
  // orders".
  const caption = orders.length === MOST_ORDERS ? `${MOST_ORDERS} most recent orders` : 'Recent orders';
  return (
    <VirtualList
      items={orders}
      keyOf={keyOf}
      header={
        <Stack gap="md" style={styles.spaced}>
          <Row>
            <Figure label="Orders shown" value={String(orders.length)} />
            <Figure label="Spend shown" value={formatAmount(spend, view.currencyCode)} />
          </Row>
          <Text variant="caption" tone="muted">{`${caption} · All locations`}</Text>
        </Stack>
      }
      renderItem={(order) => <OrderCard {...view} order={order} isNewest={order === orders[0]} />}
    />
  );
}

/**
 * Marked accessible as a whole, so that a screen reader can read label and value together instead
 * of as two loose texts.
 */
function Figure({ label, value }: { readonly label: string; readonly value: string }) {
  return (
    <Stack accessible gap="none" grow>
      <Text tone="muted">{label}</Text>
      <Text variant="title" role="none" tabular>
        {value}
      </Text>
    </Stack>
  );
}

/**
 * The preview reads the raw line: a missing quantity counts as 1, and a missing name becomes
 * "Item" further down. The line's index serves as key because these loose records have no checked
 * id and their order stays fixed.
 */
function OrderCard({ flow, isNewest, ...view }: InFlow & OfOrder & { readonly isNewest: boolean }) {
  const { id, lines, status } = view.order;
  return (
    <Card style={styles.spaced}>
      {isNewest && (
        <Text variant="eyebrow" tone="primary">
          MOST RECENT ORDER
        </Text>
      )}
      <OrderHeading {...view} />
      <Stack gap="xs">
        {lines.slice(0, PREVIEW_LINES).map((line, index) => (
          <LinePreview
            {...view}
            key={index}
            line={line}
            quantity={textOf(line.quantity ?? 1)}
            name={textOf(line.productName)}
          />
        ))}
      </Stack>
      <Row wrap justify="space-between">
        <Badge label={status} />
        <Row>
          <Button
            variant="secondary"
            label="Details"
            aria-label={`View order ${id}`}
            onPress={() => void flow.select(id)}
          />
          <ReorderButton {...view} />
        </Row>
      </Row>
    </Card>
  );
}

/**
 * The card and the order page share this heading. An empty store name is filtered out, so no
 * separator is left dangling after the date.
 */
function OrderHeading({ order, currencyCode }: OfOrder) {
  return (
    <View>
      <AmountRow label={`Order #${order.id}`} value={formatAmount(order.totalAmount, currencyCode)} emphasis="strong" />
      <Text variant="caption" tone="muted">
        {[orderDateText(order.orderDate), order.storeName].filter(Boolean).join(' · ')}
      </Text>
    </View>
  );
}

/**
 * Name and quantity come from the caller, since the card takes them from the raw line and the
 * order page from the mapped item. The line itself is still needed for the sold-out check.
 */
interface LinePreviewProps extends HistoryViewProps {
  readonly line: UnknownRecord;
  readonly quantity: string | number;
  readonly name: string;
}

/**
 * Without a catalog the empty list matches no line, so no tag appears rather than a wrong one.
 */
function LinePreview({ line, quantity, name, currentCatalog = [] }: LinePreviewProps) {
  return (
    <Row wrap style={styles.shrinking}>
      <Text style={styles.shrinking}>{`${quantity} × ${name || 'Item'}`}</Text>
      {isNativeHistoryItemSoldOut(line, currentCatalog) && <Badge label="Sold out" tone="danger" />}
    </Row>
  );
}

function ReorderButton({ order: { id }, onReorder }: OfOrder) {
  // With no callback this gives undefined, which React draws as nothing.
  return onReorder && <Button label="Reorder" aria-label={`Reorder order ${id}`} onPress={() => onReorder(id)} />;
}

/**
 * Expects a chosen order, so the caller must check selected for null first. The id is there in
 * each state, which lets "Try again" ask for the same order after a failure.
 */
export function OrderView({
  selected,
  ...view
}: InFlow & { readonly selected: NonNullable<HistoryState['selected']> }) {
  // The order is either one of two words or the loaded record, so the typeof test below is enough
  // to tell that there are lines to draw.
  const { id, order } = selected;
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <Row>
        <Button variant="quiet" label="← Back to purchase history" onPress={view.flow.backToList} />
      </Row>
      {order === 'loading' && <BusyState message="Loading order details…" />}
      {order === 'failed' && (
        <EmptyState title="Order couldn’t load">
          <Button label="Try again" aria-label="Retry order details" onPress={() => void view.flow.select(id)} />
        </EmptyState>
      )}
      {typeof order === 'object' && <OrderLines {...view} order={order} />}
    </ScrollView>
  );
}

function OrderLines(view: OfOrder) {
  const { order, currencyCode, onViewOrder } = view;
  return (
    <>
      <OrderHeading {...view} />
      {order.lines.map((line, index) => {
        // These lines are the ones that select prepared from the full reply, not those the list
        // came with, so a card's preview need not match them word for word.
        const { name, quantity, totalPrice, modifiers } = mapSavedOrderItem(line);
        return (
          <Card key={index} style={styles.line}>
            <Row justify="space-between" align="flex-start">
              <LinePreview {...view} line={line} quantity={quantity} name={name} />
              <Text bold tabular>
                {formatAmount(totalPrice, currencyCode)}
              </Text>
            </Row>
            {modifiers?.map((modifier, place) => (
              <Text key={place} variant="caption" tone="muted">
                {modifier}
              </Text>
            ))}
          </Card>
        );
      })}
      <AmountRow label="Recorded order total" value={formatAmount(order.totalAmount, currencyCode)} emphasis="strong" />
      <Row wrap justify="flex-end">
        {onViewOrder && (
          <Button
            variant="secondary"
            label="Open full order"
            aria-label={`Open full order ${order.id}`}
            onPress={() => onViewOrder(order.id)}
          />
        )}
        <ReorderButton {...view} />
      </Row>
    </>
  );
}

/**
 * React Native does not shrink row children by default, so without flexShrink a long product name
 * would push the price beside it out of the card.
 */
const styles = StyleSheet.create({
  spaced: { marginBottom: space.md },
  shrinking: { flexShrink: 1 },
  page: { gap: space.md },
  line: { gap: space.xs, padding: space.md },
});
