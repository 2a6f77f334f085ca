import { computeGrandTotal } from '@brivel/sale-rules';
import { AmountRow, BusyState, Button, EmptyState, Grid, Notice, Screen, Sheet, useLayout } from '@brivel/ui';
import { usePreventRemove } from '@react-navigation/native';
import {
  ABOVE_TAB_BAR,
  type ScreenProps,
  type TransactionRoutes,
  useAppNavigation,
  useRunningFlow,
} from '../../../common';
import { PaymentFailure, ReaderDialog, RecordedCardNotice, ReloadButton, SplitComplete } from '../split-views';
import { SplitByItemSubOrderCard } from './check-card';
import { createItemSplitFlow, isEditable, type ItemSplitFlow, type ItemSplitState } from './item-split-flow';

interface SplitProps {
  readonly flow: ItemSplitFlow;
  readonly state: ItemSplitState;
}

const MIN_CHECK_WIDTH = 380;

export function SplitByItemScreen({ route }: ScreenProps<TransactionRoutes, 'SplitByItem'>) {
  return <ItemSplit key={route.params.orderId} orderId={route.params.orderId} />;
}

function ItemSplit({ orderId }: { readonly orderId: number }) {
  const navigation = useAppNavigation<TransactionRoutes>();
  const [flow, state] = useRunningFlow(() => createItemSplitFlow(orderId));
  usePreventRemove(true, ({ data }) => void flow.leave(() => navigation.dispatch(data.action)));
  const leave = () => navigation.goBack();
  const frame = { title: 'Split by Item', edges: ABOVE_TAB_BAR, width: 'full', onBack: leave } as const;
  const { loading, order, complete, message, checks, busy, leaving } = state;

  if (loading || !order || complete) {
    return (
      <Screen {...frame} centered>
        {loading && <BusyState />}
        {!loading && !order && (
          <EmptyState icon="error" tone="danger" title={message?.text ?? 'Failed to load split checks.'}>
            <Button label="Retry" variant="primary" onPress={() => void flow.load()} />
          </EmptyState>
        )}
        {order && <SplitComplete charger={flow.charger} title="Order Complete!" onDone={leave} />}
      </Screen>
    );
  }

  // In the footer these are always in sight, and push no check from under a finger when they appear.
  const footer = (
    <>
      <PaymentFailure charger={flow.charger} />
      <Notice kind={message?.kind} message={message?.text} />
      <RecordedCardNotice charger={flow.charger} />
      <AmountRow plain emphasis="total" label="Grand Total" amount={computeGrandTotal(checks)} />
    </>
  );
  return (
    <Screen
      {...frame}
      actions={<ReloadButton disabled={busy !== null || leaving} onPress={flow.reload} />}
      footer={footer}
    >
      <CheckCards flow={flow} state={state} />
      <QuantityPrompt flow={flow} state={state} />
      <ReaderDialog charger={flow.charger} />
    </Screen>
  );
}

function CheckCards({ flow, state }: SplitProps) {
  const { checks, busy, leaving } = state;
  const { width } = useLayout();
  const unpaidCount = checks.filter((check) => !check.paid).length;
  return (
    <Grid columns={Math.max(1, Math.floor(width / MIN_CHECK_WIDTH))} gap="lg">
      {checks.map((check, position) => (
        <SplitByItemSubOrderCard
          key={position}
          check={check}
          position={position}
          unpaidCount={unpaidCount}
          busy={busy !== null || leaving}
          running={busy?.position === position ? busy.kind : undefined}
          editable={isEditable(state)}
          actions={flow}
        />
      ))}
      <Button label="+ New Check" variant="secondary" large disabled={!isEditable(state)} onPress={flow.addCheck} />
    </Grid>
  );
}

function QuantityPrompt({ flow, state: { quantityPrompt } }: SplitProps) {
  if (!quantityPrompt) return null;
  const most = Math.floor(quantityPrompt.quantity - 1);
  const choices = Array.from({ length: most }, (_, index) => index + 1);
  return (
    <Sheet
      visible
      title="Move Quantity"
      subtitle={`How many? (1 - ${most})`}
      closeLabel={null}
      onClose={flow.closeQuantityPrompt}
      footer={<Button label="Cancel" variant="secondary" onPress={flow.closeQuantityPrompt} />}
    >
      <Grid columns={4} gap="sm">
        {choices.map((quantity) => (
          <Button
            key={quantity}
            label={String(quantity)}
            variant="secondary"
            large
            onPress={() => flow.moveQuantity(quantity)}
          />
        ))}
      </Grid>
    </Sheet>
  );
}
