/*
 * Shows what is known of a guest: the last order with a preference for each product, and the
 * lounge membership where that is enabled. All data comes in through props, and each press goes
 * back out through a callback, so a new preference appears once the owner passes a changed
 * context. `LastOrder` and `Lounge` receive the modal's props whole and take what they need. The
 * lounge buttons alone keep state of their own, to show that work is running.
 */
import type { CustomerLastOrder, CustomerPosContext, LoungeMembership, ProductSentiment } from '@brivel/api';
import { lightNativeTheme } from '@brivel/core';
import { formatMoneyFromCents } from '@brivel/marketing';
import { POS_POLICY_COPY as COPY } from '@brivel/sale-rules';
import {
  AmountRow,
  BusyState,
  Button,
  Card,
  Divider,
  PillButton,
  plainMoney,
  Row,
  Sheet,
  Stack,
  Text,
  ThemeScope,
} from '@brivel/ui';
import { useBusyWork } from '../use-busy-work';
import { orderDateText } from './history-orders';

export interface CustomerPosContextModalProps {
  readonly visible: boolean;
  readonly context: CustomerPosContext | null;
  readonly loungeMembership: LoungeMembership | null;
  readonly loungeEnabled: boolean;
  readonly canManageLounge: boolean;
  /**
   * Covers the loading of the context, not the lounge calls, which have a busy state of their own.
   */
  readonly busy: boolean;
  readonly onClose: () => void;
  readonly onAddLastOrder: () => void;
  /**
   * Without it the footer has no "View order" button.
   */
  readonly onViewOrder?: (orderId: number) => void;
  readonly onSetPreference: (productId: number, sentiment: ProductSentiment) => unknown;
  /**
   * This and the next may return a promise, which `Lounge` hands on to `run` as the work's result.
   */
  readonly onCheckInLounge: () => unknown;
  readonly onActivateLounge: () => unknown;
}

type Props = CustomerPosContextModalProps;

/**
 * Each sentiment with its button's label. "Clear" does not delete the preference but saves it as
 * NEUTRAL.
 */
const SENTIMENTS = [
  ['FAVORITE', 'Favorite'],
  ['DISLIKE', 'Dislike'],
  ['NEUTRAL', 'Clear'],
] as const;

export function CustomerPosContextModal(props: Props) {
  const { context, onClose, onViewOrder } = props;
  const order = context?.lastOrder;
  // Loading goes before any order. A context that is missing and one without a last order read the
  // same: no previous order.
  function orderPart() {
    if (props.busy) return <BusyState message="Loading customer history…" />;
    return order ? <LastOrder {...props} order={order} /> : <Text tone="muted">{COPY.noPreviousOrder}</Text>;
  }
  return (
    <ThemeScope theme={lightNativeTheme}>
      <Sheet
        visible={props.visible}
        width="page"
        title={COPY.customerHistory}
        subtitle={
          context ? `${context.orderCount} orders · ${plainMoney(context.lifetimeSpend)} lifetime spend` : undefined
        }
        onClose={onClose}
        closeLabel="Close customer history"
        footer={
          <Row wrap justify="flex-end">
            {order && onViewOrder && (
              <Button variant="secondary" label="View order" onPress={() => onViewOrder(order.id)} />
            )}
            {order && <Button label={COPY.addAvailableItems} onPress={props.onAddLastOrder} />}
            <Button variant="secondary" label="Close" onPress={onClose} />
          </Row>
        }
      >
        {orderPart()}
        {props.loungeEnabled && <Lounge {...props} />}
      </Sheet>
    </ThemeScope>
  );
}

/**
 * Lists the order's lines with their saved preferences. A line's amount is base price times
 * quantity, so 6 at 4.00 gives 24.00 whatever add-ons it had. A line whose product id is null gets
 * no preference buttons, as there is nothing to save them under.
 */
function LastOrder({ order, context, onSetPreference }: Props & { readonly order: CustomerLastOrder }) {
  const preferences = context?.productPreferences ?? [];
  // NEUTRAL entries are in the list but in neither count, so a guest with just one cleared
  // preference reads "0 favorite, 0 disliked."
  const countOf = (sentiment: ProductSentiment) => preferences.filter((each) => each.sentiment === sentiment).length;
  // Takes the first entry for a product, which relies on there being one at most. Saving a
  // preference keeps it so by replacing the old entry.
  const sentimentOf = (productId: number) => preferences.find((each) => each.productId === productId)?.sentiment;
  // Lines are keyed by index because one product can stand on several lines. The "Clear" button is
  // not shown as active, even where NEUTRAL is saved.
  return (
    <>
      <Card>
        <AmountRow
          label={`Last order #${order.id}`}
          note={orderDateText(order.orderDate)}
          amount={order.totalAmount}
          plain
          emphasis="strong"
        />
      </Card>
      {order.orderDetails.map(({ productId, productName, quantity, basePrice }, index) => (
        <Stack key={index} gap="sm" role="group" aria-label={productName}>
          <AmountRow label={`${quantity}× ${productName}`} amount={basePrice * quantity} plain emphasis="strong" />
          {productId !== null && (
            <Row wrap>
              {SENTIMENTS.map(([sentiment, label]) => (
                <PillButton
                  key={sentiment}
                  label={label}
                  active={sentiment !== 'NEUTRAL' && sentimentOf(productId) === sentiment}
                  onPress={() => void onSetPreference(productId, sentiment)}
                />
              ))}
            </Row>
          )}
          <Divider />
        </Stack>
      ))}
      {preferences.length > 0 && (
        <Text tone="muted">{`Saved preferences: ${countOf('FAVORITE')} favorite, ${countOf('DISLIKE')} disliked.`}</Text>
      )}
    </>
  );
}

/**
 * Offers one action at most: activation where no membership is known and the user may manage the
 * lounge, or check-in where the membership is ACTIVE. Other statuses show the figures without a
 * button.
 */
function Lounge({ loungeMembership: membership, canManageLounge, onCheckInLounge, onActivateLounge }: Props) {
  // Every call counts as a visit, so a double tap must not make two.
  const [busy, run] = useBusyWork();
  // Both actions share one `busy`, as just one of them is on screen at a time.
  const action = (label: string, work: () => unknown) => (
    <Row>
      <Button variant="secondary" label={label} busy={busy} onPress={() => void run(work)} />
    </Row>
  );
  if (!membership)
    return (
      <Card title={COPY.loungeMembership}>
        {canManageLounge ? (
          action(COPY.loungeActivate, onActivateLounge)
        ) : (
          <Text tone="muted">No lounge membership.</Text>
        )}
      </Card>
    );
  // Both amounts are whole cents: a minimum of 5000 is 50.00.
  const spend = `${formatMoneyFromCents(membership.currentPeriodSpendCents)} of ${formatMoneyFromCents(membership.minimumSpendCents)}`;
  return (
    <Card title={COPY.loungeMembership}>
      <Stack gap="none">
        <Text bold>{`${membership.status} · ${membership.tier}`}</Text>
        <Text tone="muted">{`This month: ${spend} · ${membership.visitCount} visits`}</Text>
      </Stack>
      {membership.status === 'ACTIVE' && action(COPY.loungeCheckIn, onCheckInLounge)}
    </Card>
  );
}
