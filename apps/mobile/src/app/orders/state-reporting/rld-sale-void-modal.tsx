/*
 * Asks for a reason and hands it to the caller, who carries out the void. The typed reason and the
 * last failure live in a small store that exists only while the sheet is open. Submitting checks
 * the reason, takes a lock, waits for the caller and shows its failure. Closing after a success is
 * left to the caller.
 */
import { createExclusive, createStore } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import { Notice, Sheet, Text, TextField } from '@brivel/ui';
import { SheetButtons } from '../../payments';
import { useHostedFlow } from '../use-hosted-flow';

export interface RldSaleVoidModalProps {
  readonly visible: boolean;
  readonly busy: boolean;
  readonly onClose: () => void;
  /** Its failure is shown here. After a success the caller closes the sheet. */
  readonly onSubmit: (request: { reason: string }) => Promise<unknown>;
}

const SHORTEST_REASON = 50;
const LONGEST_REASON = 1000;

/**
 * Both limits are inclusive and apply to the trimmed reason: 50 characters pass, 49 with spaces
 * around them do not.
 */
const isValid = (reason: string) => reason.trim().length >= SHORTEST_REASON && reason.trim().length <= LONGEST_REASON;

function createVoidFlow(host: () => RldSaleVoidModalProps) {
  const form = createStore<{ reason: string; error: string | null }>({ reason: '', error: null });
  const submitting = createExclusive();

  async function submit(): Promise<void> {
    const { reason } = form.getState();
    // The lock is taken last, so a refused reason never holds it. It covers a second press that
    // comes before the caller's busy prop has changed.
    const release = isValid(reason) && !host().busy ? submitting.take() : null;
    if (!release) return;
    form.setState({ error: null });
    try {
      await host().onSubmit({ reason: reason.trim() });
    } catch (error) {
      form.setState({ error: errorMessage(error, 'RLD sale void failed.') });
    }
    // Reached after success and failure alike, since the catch above doesn't rethrow. A failed
    // void can therefore be submitted again.
    release();
  }

  // Typing replaces the reason alone, so an earlier failure stays visible until the next
  // submission.
  return { ...form, submit, type: (reason: string) => form.setState({ reason }) };
}

/** Asks why the state's record of a sale is to be voided. Every opening starts empty. */
export function RldSaleVoidModal(props: RldSaleVoidModalProps) {
  // Hiding the sheet unmounts OpenVoid and drops its store, which is what clears the reason and
  // the error.
  return props.visible ? <OpenVoid {...props} /> : null;
}

function OpenVoid(props: RldSaleVoidModalProps) {
  const { busy, onClose } = props;
  const [flow, { reason, error }] = useHostedFlow(createVoidFlow, props);
  // Counts trimmed characters: 48 letters with two spaces after them still leave "2 more to go".
  // Past the minimum, the hint gives the untrimmed length, because maxLength limits that one.
  const missing = SHORTEST_REASON - reason.trim().length;
  const footer = (
    <>
      <Notice kind="error" message={error} />
      <SheetButtons
        other={{ label: 'Cancel', disabled: busy, onPress: onClose }}
        main={{
          label: 'Submit',
          variant: 'danger',
          busy,
          disabled: !isValid(reason),
          onPress: () => void flow.submit(),
        }}
      />
    </>
  );
  return (
    <Sheet visible title="Void RLD sale" onClose={busy ? undefined : onClose} footer={footer}>
      <Text>
        The reason is sent to the state and saved in the compliance record. Enter a detailed sale-related reason of at
        least 50 characters.
      </Text>
      <TextField
        multiline
        autoFocus
        label="Reason"
        hint={missing > 0 ? `${missing} more to go` : `${reason.length} of at most ${LONGEST_REASON}`}
        maxLength={LONGEST_REASON}
        editable={!busy}
        value={reason}
        onChangeText={flow.type}
      />
    </Sheet>
  );
}
