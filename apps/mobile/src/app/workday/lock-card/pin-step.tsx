/*
 * Draws the PIN entry of the lock card: the PIN field, an on-screen keypad and the buttons that
 * continue, start name recovery, open employee creation or load the settings again. The PIN lives
 * in the gate's state, so the field and the keypad both write through gate.typePin and the new
 * value comes back as a prop. Flags worked out on each render decide what can be pressed.
 */
import { isAdminRole, isLocalDemoActive, useAuthStore } from '@brivel/core';
import { Button, Icon, Keypad, PinField, Row, sizes, space, Stack, Text, Touchable } from '@brivel/ui';
import { useEffect, useRef } from 'react';
import { StyleSheet, type TextInput } from 'react-native';
import { isWholePin } from '../gate/gate-state';
import type { StepProps } from './step-props';

const keyLabel = (digit: string) => `Enter ${digit}`;

export interface PinStepProps extends StepProps {
  readonly compact: boolean;
  /** The keypad stands beside the PIN and its buttons instead of between them. */
  readonly keysBeside: boolean;
}

export function PinStep({ gate, state, online, compact, keysBeside }: PinStepProps) {
  const { pin, step, busy, feature, operatorPrepared, quickCreate } = state;
  const { profileRole, storeId, tenantSlug, token } = useAuthStore((account) => account);
  const isEntry = step === 'entry';
  const isReady = !busy && feature !== null;
  // Offline, a PIN is taken only in the entry step, and only with the local demo active or an
  // operator prepared. With online false, operatorPrepared true and the settings loaded, 'entry'
  // gives true and any other step gives false, unless the demo is active there.
  const takesPin = isReady && (online || (isEntry && (isLocalDemoActive() || operatorPrepared)));
  // Recovery and employee creation need the connection and a store, even where takesPin already
  // allows an offline PIN.
  const reachesService = isReady && online && Boolean(storeId);

  // A keyboard can type at once, also after a wrong PIN, and its Enter means "Continue" and not the key last tapped.
  const field = useRef<TextInput>(null);
  // The two layouts have different root elements, so a change of keysBeside mounts a new field
  // that needs the focus again. While quickCreate is set, the focus is left to the form that lies
  // over the card.
  useEffect(() => {
    if (takesPin && !quickCreate) field.current?.focus();
  }, [takesPin, quickCreate, pin, keysBeside]);

  function verify(): void {
    if (takesPin) void gate.verify();
  }

  const cells = (
    <PinField
      ref={field}
      hideLabel
      label="6-digit employee PIN"
      showSoftInputOnFocus={false}
      editable={takesPin}
      value={pin}
      onChangeText={gate.typePin}
      onSubmit={verify}
    />
  );
  // Each tap reads the PIN from the gate and not from the last render. With '12' drawn, quick taps
  // on 3 and 4 give '1234', where the drawn value would lose the 3.
  const keys = (
    <Keypad
      compact={compact}
      disabled={!takesPin}
      keyLabel={keyLabel}
      onKey={(digit) => gate.typePin(gate.getState().pin + digit)}
      onBackspace={() => gate.typePin(gate.getState().pin.slice(0, -1))}
      style={keysBeside && styles.half}
    />
  );
  const ways = (
    <Stack gap="xs">
      <Button
        large={!compact}
        label={feature ? 'Continue' : 'Loading register settings…'}
        disabled={!takesPin || !isWholePin(pin)}
        onPress={verify}
      />
      <Button
        variant="quiet"
        label={isEntry ? 'Choose your name' : 'Choose a different name'}
        disabled={!reachesService}
        onPress={() => void gate.startRecovery()}
      />
      {isEntry && isAdminRole(profileRole) && (
        <Touchable
          aria-label="New employee"
          disabled={!reachesService || !tenantSlug || !token}
          onPress={gate.openQuickCreate}
          style={styles.newEmployee}
        >
          <Row gap="xs">
            <Icon name="plus" tone="primary" size={18} />
            <Text variant="strong" tone="primary">
              New employee
            </Text>
          </Row>
          <Text variant="caption" tone="muted">
            Set up a name and unique PIN
          </Text>
        </Touchable>
      )}
      {!feature && <Button variant="secondary" label="Try again" disabled={busy} onPress={gate.tryAgain} />}
    </Stack>
  );
  return keysBeside ? (
    <Row gap="xl" align="flex-start">
      <Stack gap="sm" style={styles.half}>
        {cells}
        {ways}
      </Stack>
      {keys}
    </Row>
  ) : (
    <>
      {cells}
      {keys}
      {ways}
    </>
  );
}

const styles = StyleSheet.create({
  half: { flex: 1 },
  newEmployee: { minHeight: sizes.touch, alignItems: 'center', paddingVertical: space.xs, borderRadius: 12 },
});
