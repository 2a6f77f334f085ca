import type { SalePinMode } from '@brivel/register';
import { POS_POLICY_COPY as COPY } from '@brivel/sale-rules';
import { BrivelLogo, Button, Row, Sheet, space, Text, TextField } from '@brivel/ui';
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, type TextInput } from 'react-native';

export interface PosSalePinModalProps {
  readonly visible: boolean;
  readonly mode: SalePinMode;
  readonly cashierName: string;
  readonly busy: boolean;
  readonly error?: string | null;
  readonly onCancel: () => void;
  readonly onSubmit: (pin: string) => void;
  /** Without it the prompt after a sale has no way out but the PIN. */
  readonly onGoOnBreak?: () => void;
}

const SHORTEST_PIN = 4;
const LONGEST_PIN = 12;

/** Collects the digits and verifies nothing. They live only as long as one prompt is shown. */
export function PosSalePinModal({ visible, ...props }: PosSalePinModalProps) {
  return visible ? <OpenPrompt key={props.mode} {...props} /> : null;
}

function explanationOf(mode: SalePinMode, cashierName: string): string {
  if (mode === 'sale') return COPY.salePinSubtitle;
  return cashierName ? `${cashierName} must re-authenticate before the register can continue.` : COPY.reauthSubtitle;
}

function OpenPrompt(props: Omit<PosSalePinModalProps, 'visible'>) {
  const { mode, cashierName, busy, error, onCancel, onSubmit, onGoOnBreak } = props;
  const [pin, setPin] = useState('');
  const field = useRef<TextInput>(null);
  const isSale = mode === 'sale';
  const maySubmit = pin.length >= SHORTEST_PIN && !busy;
  const onLeave = isSale ? onCancel : onGoOnBreak;

  // After a refusal the cashier types again without looking for the field.
  useEffect(() => {
    if (!busy) field.current?.focus();
  }, [busy]);

  function submit(): void {
    if (maySubmit) onSubmit(pin);
  }

  const eyebrow = (
    <>
      <BrivelLogo width={78} style={styles.logo} />
      {!isSale && <Text tone="danger">{COPY.registerLocked}</Text>}
    </>
  );
  const buttons = (
    <Row gap="md">
      {onLeave && (
        <Button
          large
          variant="secondary"
          label={isSale ? 'Cancel' : 'Go on break'}
          disabled={busy}
          onPress={onLeave}
          style={styles.button}
        />
      )}
      <Button
        large
        label={isSale ? COPY.continue : COPY.unlock}
        busy={busy}
        disabled={pin.length < SHORTEST_PIN}
        onPress={submit}
        style={styles.button}
      />
    </Row>
  );

  return (
    <Sheet
      visible
      eyebrow={eyebrow}
      title={isSale ? COPY.salePinTitle : COPY.reauthTitle}
      subtitle={explanationOf(mode, cashierName)}
      onClose={isSale && !busy ? onCancel : undefined}
      closeLabel={null}
      keepOnTapOutside
      footer={buttons}
    >
      <TextField
        ref={field}
        autoFocus
        large
        hideLabel
        label={COPY.cashierPin}
        placeholder={isSale ? 'PIN' : COPY.cashierPin}
        secureTextEntry
        keyboardType="number-pad"
        autoComplete="off"
        autoCorrect={false}
        returnKeyType="done"
        editable={!busy}
        value={pin}
        error={error ?? undefined}
        onChangeText={(text) => setPin(text.replace(/\D/g, '').slice(0, LONGEST_PIN))}
        onSubmit={submit}
      />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  logo: { alignSelf: 'center', marginBottom: space.md },
  button: { flex: 1 },
});
