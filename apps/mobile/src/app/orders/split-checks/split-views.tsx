import { useStore } from '@brivel/core';
import { Button, EmptyState, Notice, Row, Sheet, Spinner, Text } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { CARD_HINT, failureTitle, type SplitCharger } from './split-charger';

interface ChargerProps {
  readonly charger: SplitCharger;
}

/** Nothing closes it but the end of the charge: the guest may be paying. */
export function ReaderDialog({ charger }: ChargerProps) {
  const { readerStop, stopping } = useStore(charger, (state) => state);
  if (!readerStop) return null;
  const stop = (
    <Button
      label="Stop reader / retry payment"
      variant="secondary"
      large
      disabled={stopping}
      onPress={charger.stopReader}
    />
  );
  return (
    <Sheet
      visible
      title={stopping ? 'Stopping Square reader…' : 'Square payment in progress'}
      closeLabel={null}
      footer={stop}
    >
      <Row gap="lg">
        <Spinner large />
        <Text aria-live="polite" style={styles.fill}>
          {stopping
            ? 'Wait for Square to confirm the result before retrying. A completed payment will still be recorded.'
            : 'Follow the reader prompts. If the card was declined, stop the reader before retrying payment.'}
        </Text>
      </Row>
    </Sheet>
  );
}

export function PaymentFailure({ charger }: ChargerProps) {
  const { paymentError: message, isInDoubt } = useStore(charger, (state) => state);
  if (!message) return null;
  return (
    <Notice kind="error" title={failureTitle(isInDoubt)} message={message}>
      <Row justify="flex-end">
        <Button label="Dismiss" variant="quiet" onPress={charger.dismissFailure} />
      </Row>
    </Notice>
  );
}

/** Beside "Card". */
export function CardHint({ charger }: ChargerProps) {
  const recordsCards = useStore(charger, (state) => state.recordsCards);
  if (!recordsCards) return null;
  return (
    <Text variant="caption" tone="muted">
      {CARD_HINT}
    </Text>
  );
}

/** Beside the result. */
export function RecordedCardNotice({ charger }: ChargerProps) {
  const hasRecordedCard = useStore(charger, (state) => state.hasRecordedCard);
  if (!hasRecordedCard) return null;
  return (
    <Notice
      kind="warning"
      message="The card payment was recorded, not charged. Make sure that another terminal has charged the card."
    />
  );
}

interface ReloadButtonProps {
  readonly disabled: boolean;
  readonly onPress: () => Promise<void>;
}

/** A charge that finds the order changed asks for this. */
export const ReloadButton = ({ disabled, onPress }: ReloadButtonProps) => (
  <Button variant="secondary" icon="sync" label="Reload" disabled={disabled} onPress={() => void onPress()} />
);

interface SplitCompleteProps extends ChargerProps {
  readonly title: string;
  readonly onDone: () => void;
}

export function SplitComplete({ charger, title, onDone }: SplitCompleteProps) {
  return (
    <EmptyState icon="check" tone="success" title={title}>
      <RecordedCardNotice charger={charger} />
      <Button label="Done" variant="primary" large onPress={onDone} style={styles.done} />
    </EmptyState>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 }, done: { minWidth: 200 } });
