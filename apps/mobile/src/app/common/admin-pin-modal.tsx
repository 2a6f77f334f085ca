import { Button, PinField, Row, Sheet } from '@brivel/ui';
import { useRef, useState } from 'react';
import { StyleSheet } from 'react-native';

export interface AdminPinModalProps {
  readonly visible: boolean;
  /** The prompt is done with, accepted or abandoned. */
  readonly onClose: () => void;
  /** Answers whether the PIN was accepted. */
  readonly onSubmit: (pin: string) => Promise<boolean>;
  readonly title?: string;
}

const SHORTEST_PIN = 4;

/** The PIN lives only as long as the prompt is shown, so every prompt starts empty. */
export function AdminPinModal({ visible, ...props }: AdminPinModalProps) {
  return visible ? <OpenPrompt {...props} /> : null;
}

function OpenPrompt({ onClose, onSubmit, title = 'Enter Admin PIN' }: Omit<AdminPinModalProps, 'visible'>) {
  const [pin, setPin] = useState('');
  const [error, setError] = useState<string>();
  const [verifying, setVerifying] = useState(false);
  // Enter and a tap can both come before the button is drawn disabled.
  const isSubmitting = useRef(false);

  function close(): void {
    setPin('');
    setError(undefined);
    onClose();
  }

  async function submit(): Promise<void> {
    if (isSubmitting.current) return;
    if (pin.length < SHORTEST_PIN) return setError('PIN must be at least 4 digits.');
    isSubmitting.current = true;
    setVerifying(true);
    setError(undefined);
    try {
      if (await onSubmit(pin)) close();
      else setError('Invalid PIN. Try again.');
    } catch {
      setError('Verification failed.');
    } finally {
      isSubmitting.current = false;
      setVerifying(false);
    }
  }

  const buttons = (
    <Row gap="md">
      <Button large variant="secondary" label="Cancel" onPress={close} style={styles.button} />
      <Button
        large
        label="Confirm"
        busy={verifying}
        busyLabel="Verifying..."
        onPress={() => void submit()}
        style={styles.button}
      />
    </Row>
  );

  return (
    <Sheet visible title={title} onClose={close} footer={buttons}>
      <PinField
        autoFocus
        label="Enter PIN"
        value={pin}
        error={error}
        returnKeyType="done"
        onChangeText={setPin}
        onSubmit={() => void submit()}
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({ button: { flex: 1 } });
