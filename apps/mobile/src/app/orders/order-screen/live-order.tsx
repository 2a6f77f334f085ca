import { Button, ClearOfToasts, FORM_SCROLLING, Screen, space, Stack, useLayout } from '@brivel/ui';
import { useRef } from 'react';
import { ScrollView, StyleSheet, View, type LayoutChangeEvent } from 'react-native';
import { ABOVE_TAB_BAR } from '../../common';
import { ReceiptPrinterHelp } from '../../printers';
import { OnlineOrderAdjustmentPanel } from '../online-order';
import { Billing } from './billing';
import { hasMainAction, MainAction, OtherActions } from './order-actions';
import { OrderInfo } from './order-info';
import { OrderItems } from './order-items';
import { OrderSheets } from './order-sheets';
import { PaymentRecovery, PaymentSummary, UnansweredRefunds } from './payment-notices';
import { ComplianceCard, GapSaleNotice, HistoricalBioTrack, StateHoldNotice } from './regulator-sections';
import type { OrderView } from './section';
import { Transactions } from './transactions';

export const WIDEST = 1200;

/** A phone has one page. A tablet has what was sold on the left, and the bill with the actions on the right. */
export function LiveOrder(view: OrderView) {
  const { flow, state, facts } = view;
  const { isSplit } = useLayout();
  const page = useRef<ScrollView>(null);
  const side = useRef<ScrollView>(null);
  const shownFailure = useRef<string | null>(null);
  // "Retry receipt" would come up below the edge, and only the foot would tell of the failure. What changes above it later
  // moves it too, and must not scroll the page.
  const showPrinterFailure = ({ nativeEvent }: LayoutChangeEvent) => {
    const isNew = state.printFailure !== shownFailure.current;
    shownFailure.current = state.printFailure;
    if (state.printFailure && isNew) (side.current ?? page.current)?.scrollTo({ y: nativeEvent.layout.y });
  };
  const billAndActions = (
    <>
      <Billing {...view} />
      <PaymentSummary {...view} />
      <PaymentRecovery {...view} />
      <UnansweredRefunds {...view} />
      <Stack gap="sm">
        <OtherActions {...view} />
      </Stack>
      <View onLayout={showPrinterFailure}>
        <ReceiptPrinterHelp
          orderId={flow.orderId}
          failureMessage={state.printFailure}
          busy={state.printing}
          onRetry={() => void flow.handlePrint()}
        />
      </View>
    </>
  );
  return (
    <Screen
      title={`Order #${flow.orderId}`}
      onBack={flow.goBack}
      actions={
        <Button
          variant="secondary"
          icon="sync"
          label="Refresh"
          busy={state.loading}
          disabled={state.busy}
          onPress={() => void flow.refresh()}
        />
      }
      edges={ABOVE_TAB_BAR}
      width={WIDEST}
      scroll="none"
      footer={!isSplit && hasMainAction(view) && <MainAction {...view} />}
    >
      <View style={styles.columns}>
        <ScrollView {...FORM_SCROLLING} ref={page} style={styles.main} contentContainerStyle={styles.page}>
          <GapSaleNotice {...view} />
          <StateHoldNotice {...view} />
          {!facts.cannabis && (
            <OnlineOrderAdjustmentPanel order={facts.order} menuId={state.menuId} onUpdated={flow.loadOrder} />
          )}
          <OrderInfo {...view} />
          <OrderItems {...view} />
          {!isSplit && billAndActions}
          <Transactions {...view} />
          <ComplianceCard {...view} />
          <HistoricalBioTrack {...view} />
        </ScrollView>
        {isSplit && (
          <View style={styles.side}>
            <ScrollView {...FORM_SCROLLING} ref={side} contentContainerStyle={styles.page}>
              {billAndActions}
            </ScrollView>
            {hasMainAction(view) && (
              <ClearOfToasts style={styles.foot}>
                <MainAction {...view} />
              </ClearOfToasts>
            )}
          </View>
        )}
      </View>
      {/* What they offer was worked out for the order as it was. */}
      {!state.loading && <OrderSheets {...view} />}
    </Screen>
  );
}

const styles = StyleSheet.create({
  columns: { flex: 1, flexDirection: 'row', gap: space.lg },
  main: { flex: 1 },
  side: { width: 380 },
  page: { gap: space.md, paddingBottom: space.lg },
  foot: { gap: space.sm, paddingTop: space.sm, paddingBottom: space.lg },
});
