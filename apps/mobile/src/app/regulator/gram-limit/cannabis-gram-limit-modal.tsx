import type { MetadataGapLine } from '@brivel/api';
import { lightNativeTheme } from '@brivel/core';
import type { CannabisComplianceStatus, CannabisRoomType } from '@brivel/records';
import type { CannabisGramLimitError } from '@brivel/regulator';
import { Button, Grid, Notice, Row, Sheet, space, Spinner, Text, ThemeScope, useLayout } from '@brivel/ui';
import { useEffect, useRef } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { useRunningFlow } from '../../common';
import { AffectedLineCard } from './affected-line-card';
import { GapSaleReview } from './gap-sale-review';
import { createGramLimitFlow, type GapLineHandler } from './gram-limit-flow';
import { RejectionSummary } from './rejection-summary';

export interface CannabisGramLimitModalProps {
  /** Null shows nothing. */
  readonly error: CannabisGramLimitError | null;
  readonly orderId?: number | null;
  readonly storeId?: number | null;
  readonly roomType?: CannabisRoomType;
  readonly onClose: () => void;
  /** A failure of this handler or the next is shown in the sheet. */
  readonly onRemoveOrReplace?: GapLineHandler;
  readonly onDecreaseQuantity?: GapLineHandler;
  /** Also when the sheet was closed while the authorisation ran: the reply names its order. */
  readonly onAuthorized?: (reply: CannabisComplianceStatus) => unknown;
}

interface RejectionSheetProps extends CannabisGramLimitModalProps {
  readonly error: CannabisGramLimitError;
  readonly onAuthorized: (reply: CannabisComplianceStatus) => unknown;
}

/** Explains the regulator's refusal of a sale for its gram total, and offers the ways out. */
export function CannabisGramLimitModal({ error, onAuthorized, ...props }: CannabisGramLimitModalProps) {
  const newestOnAuthorized = useRef(onAuthorized);
  useEffect(() => {
    newestOnAuthorized.current = onAuthorized;
  });
  if (!error) return null;
  return (
    <ThemeScope theme={lightNativeTheme}>
      <RejectionSheet
        key={JSON.stringify([props.orderId, error.currentGrams, error.message])}
        {...props}
        error={error}
        onAuthorized={(reply) => newestOnAuthorized.current?.(reply)}
      />
    </ThemeScope>
  );
}

function ValidLines({ count }: { readonly count: number }) {
  return count > 0 ? (
    <Notice
      kind="success"
      title={`${count} ${count === 1 ? 'valid line' : 'valid lines'} can still be reported to RLD.`}
      message="A manager-authorized gap sale submits only those valid lines. It never sends an empty RLD request."
    />
  ) : (
    <Notice
      kind="warning"
      title="All cannabis lines are affected."
      message="No dispense request will be sent to RLD. The sale remains auditable as local-only."
    />
  );
}

function RejectionSheet(props: RejectionSheetProps) {
  const { error, orderId = null, storeId, roomType = 'retail', onClose, onAuthorized } = props;
  const [flow, state] = useRunningFlow(() =>
    createGramLimitFlow({ orderId, reportedGrams: error.currentGrams, onAuthorized }),
  );
  const { preview, verifying, refreshing, reviewOpen, errorText } = state;
  const { isTablet, gutter } = useLayout();
  const scroller = useRef<ScrollView>(null);
  const lineAction = (handler: GapLineHandler | undefined, line: MetadataGapLine) =>
    handler && (() => void flow.runLineAction(handler, line));

  const mainAction = preview && (
    <Button
      label={reviewOpen ? 'Authorize gap sale' : 'Review gap-sale split'}
      busy={state.authorizing}
      onPress={reviewOpen ? () => void flow.authorize() : flow.openReview}
    />
  );
  // The failure stays beside the buttons: in the long text above them it would go unseen.
  const footer = (
    <>
      <Notice kind="error" message={errorText} />
      <Grid columns={isTablet && mainAction ? 3 : 2} gap="sm">
        <Button
          variant="secondary"
          label={refreshing ? 'Refreshing…' : 'Refresh RLD inventory'}
          disabled={refreshing || verifying}
          onPress={() => void flow.refreshInventory(storeId, roomType)}
        />
        <Button variant="secondary" label="Close and edit order" onPress={onClose} />
        {isTablet && mainAction}
      </Grid>
      {!isTablet && mainAction}
    </>
  );

  return (
    <Sheet
      visible
      eyebrow={
        <Text variant="eyebrow" tone="danger">
          PAYMENT NOT RECORDED
        </Text>
      }
      title="Cannabis quantity needs attention"
      width="page"
      scroll={false}
      onClose={onClose}
      footer={footer}
    >
      <ScrollView
        ref={scroller}
        keyboardShouldPersistTaps="handled"
        style={{ marginHorizontal: -gutter, marginBottom: -gutter }}
        contentContainerStyle={[styles.content, { paddingHorizontal: gutter, paddingBottom: gutter }]}
      >
        <RejectionSummary error={error} orderId={orderId} preview={preview} />
        {verifying && (
          <Row role="status">
            <Spinner />
            <Text tone="muted">Verifying the saved RLD failure…</Text>
          </Row>
        )}
        {preview?.affectedLines.map((line) => (
          <AffectedLineCard
            key={line.orderDetailId}
            line={line}
            onRemoveOrReplace={lineAction(props.onRemoveOrReplace, line)}
            onDecreaseQuantity={lineAction(props.onDecreaseQuantity, line)}
          />
        ))}
        {preview && <ValidLines count={preview.validLines.length} />}
        {errorText && !preview && !verifying ? (
          <Notice
            kind="warning"
            title="Payment is still blocked."
            message="Refresh RLD inventory or correct/remove the affected product, then retry from this saved order. Do not start a second order."
          />
        ) : null}
        {reviewOpen && (
          <GapSaleReview
            flow={flow}
            state={state}
            onLayout={({ nativeEvent }) => scroller.current?.scrollTo({ y: nativeEvent.layout.y - space.sm })}
          />
        )}
      </ScrollView>
    </Sheet>
  );
}

const styles = StyleSheet.create({ content: { gap: space.lg } });
