/*
 * Draws the panel that corrects a finished sale's total, while the flow behind it holds the texts,
 * the figures and the service calls. Opening the panel loads any earlier correction, and that
 * decides what follows. With none pending, the user fills in the form, previews the figures and
 * confirms them. With one pending, the form gives way to the saved figures and a button to resume.
 * The components keep no state of their own and draw whatever the flow's state says.
 */
import type { RldPriceCorrectionFigures } from '@brivel/api';
import { dollarText } from '@brivel/payments';
import { AmountRow, Button, Notice, Stack, Text, TextField } from '@brivel/ui';
import { useHostedFlow } from '../use-hosted-flow';
import {
  canPreview,
  createPriceCorrectionFlow,
  isPending,
  type CorrectionState,
  type OrderPriceCorrectionProps,
} from './price-correction-flow';

const useRldPriceCorrection = (props: OrderPriceCorrectionProps) => useHostedFlow(createPriceCorrectionFlow, props);

interface StepProps {
  readonly flow: ReturnType<typeof createPriceCorrectionFlow>;
  readonly state: CorrectionState;
}

/** Corrects the total that the state holds of a finished sale. */
export function OrderPriceCorrection(props: OrderPriceCorrectionProps) {
  // A new orderId changes the key and so remounts the panel. Texts, preview and saved status of
  // one sale therefore can't carry over to the next.
  return <CorrectionOfOrder key={props.orderId} {...props} />;
}

function CorrectionOfOrder(props: OrderPriceCorrectionProps) {
  const [flow, state] = useRldPriceCorrection(props);
  return (
    <Stack gap="md">
      <Button
        label={state.open ? 'Close correction' : 'Correct total / resume correction'}
        variant="secondary"
        disabled={state.busy}
        onPress={() => void flow.toggle()}
      />
      {state.open && <OpenCorrection flow={flow} state={state} />}
    </Stack>
  );
}

function OpenCorrection({ flow, state }: StepProps) {
  const { saved, busy } = state;
  const pending = isPending(state);
  // A fresh preview comes first. The saved figures stand in only while a correction is pending.
  // After a completed one this is null, which hides the figures together with the action button,
  // so nothing can be confirmed until a new preview has been made.
  const figures = state.preview ?? (pending ? saved : null);
  const action = pending ? 'Resume correction' : 'Void original and resubmit corrected total';
  return (
    <>
      <Text variant="subheading">Correct total including tax</Text>
      <Text>
        Review the corrected total, then void the original RLD ticket and resubmit the same items and quantities. This
        does not charge or refund the customer. Leave actual cash collected blank to preserve payments. For a single
        cash payment entered incorrectly, enter the amount actually collected to correct its record and retain the
        original entry in the audit.
      </Text>
      <Text tone="muted">
        For completed in-store sales. Refunds, tips, fees, bundles, or mixed RLD totals need support reconciliation.
      </Text>
      {saved && !pending && (
        <Notice kind="success" message={`Correction completed: ${dollarText(saved.totalIncludingTax)}.`} />
      )}
      {pending ? (
        <Notice
          kind="warning"
          message="Correction pending. Resume to check RLD and continue from the last confirmed step."
        />
      ) : (
        <CorrectionForm flow={flow} state={state} />
      )}
      {figures && <Figures figures={figures} />}
      {figures && (
        <Button
          label={busy ? 'Working…' : action}
          disabled={busy}
          onPress={() => void (pending ? flow.resume() : flow.confirm())}
        />
      )}
      {saved?.message ? <Text>{saved.message}</Text> : null}
      <Notice kind="error" message={state.error} />
    </>
  );
}

function CorrectionForm({ flow, state }: StepProps) {
  // The promise can be dropped because the flow catches failures itself and puts them in
  // state.error, which the panel shows below the form.
  const preview = () => void flow.preview();
  // Submitting from either amount field previews as the button does. The flow checks canPreview
  // again, so with too short a reason this does nothing, even though the field has no disabled
  // button in front of it. The const assertion keeps 'decimal' a literal type instead of widening
  // it to string.
  const amount = { prefix: '$', inputMode: 'decimal', editable: !state.busy, onSubmit: preview } as const;
  return (
    <>
      <TextField
        {...amount}
        label="Total including tax"
        value={state.totalText}
        onChangeText={(totalText) => flow.type({ totalText })}
      />
      <TextField
        {...amount}
        label="Actual cash collected (optional)"
        aria-label="Actual cash collected"
        value={state.cashText}
        onChangeText={(cashText) => flow.type({ cashText })}
      />
      <TextField
        multiline
        label="Reason"
        aria-label="Correction reason"
        hint="At least 10 characters."
        maxLength={800}
        editable={!state.busy}
        value={state.reason}
        onChangeText={(reason) => flow.type({ reason })}
      />
      <Button
        label="Preview correction"
        variant={state.preview ? 'secondary' : 'primary'}
        disabled={!canPreview(state)}
        onPress={preview}
      />
    </>
  );
}

function Figures({ figures }: { readonly figures: RldPriceCorrectionFigures }) {
  // Undefined cash means that no amount was given, while 0 is a real amount, hence the checks for
  // undefined rather than for a falsy value. With cash 0, recorded payments 12.5 and a corrected
  // total of 12.5, the cash row appears and the warning too, because 0 is compared with the total
  // in place of the recorded payments.
  const { actualCashCollected: cash, recordedPayments, totalIncludingTax } = figures;
  return (
    <Stack gap="sm">
      <AmountRow plain emphasis="quiet" label="Original total:" amount={figures.originalTotal} />
      <AmountRow plain emphasis="quiet" label="Merchandise:" amount={figures.subtotal} />
      <AmountRow plain emphasis="quiet" label="Sales tax:" amount={figures.tax} />
      <AmountRow plain emphasis="quiet" label="Excise tax:" amount={figures.exciseTax} />
      <AmountRow plain emphasis="total" label="Corrected total:" amount={totalIncludingTax} />
      <AmountRow plain label="Recorded payments (unchanged):" amount={recordedPayments} />
      {cash !== undefined && <AmountRow plain label="Cash payment after correction (no funds moved):" amount={cash} />}
      {(cash ?? recordedPayments) !== totalIncludingTax && (
        <Notice
          kind="warning"
          message="Payments differ from the corrected total. Reconcile separately after checking what the customer actually paid."
        />
      )}
    </Stack>
  );
}
