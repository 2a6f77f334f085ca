import { useDeviceColorScheme } from '@brivel/core';
import { isCannabisBusiness } from '@brivel/sale-rules';
import { BusyState, Button, Notice, Row, Screen, space, Stack, Text, Touchable } from '@brivel/ui';
import { useEffect } from 'react';
import { StyleSheet } from 'react-native';
import { ABOVE_TAB_BAR, useRunningFlow, type AddGuestParams, type GuestRoutes, type ScreenProps } from '../../common';
import { useGuestNavigation } from '../frame/guest-navigation';
import { getGuestActionTheme } from '../frame/guest-theme';
import { GuestFormCards } from './guest-form-cards';
import { createGuestFormFlow, isLocked } from './guest-form-flow';

const NEW_GUEST: AddGuestParams = {};

export function AddGuestScreen({ route: { params = NEW_GUEST } }: ScreenProps<GuestRoutes, 'AddGuest'>) {
  return <GuestForm key={params.guestId} params={params} />;
}

function GuestForm({ params }: { readonly params: AddGuestParams }) {
  const go = useGuestNavigation();
  const colors = getGuestActionTheme(useDeviceColorScheme());
  const [flow, state] = useRunningFlow(() => createGuestFormFlow(params, go));
  useEffect(() => flow.receive(params), [flow, params]);

  const isEditing = params.guestId !== undefined;
  const isCannabis = isCannabisBusiness(state.businessType);
  const locked = isLocked(state);
  const frame = { title: isEditing ? 'Edit Guest' : 'Add Guest', onBack: go.back, width: 720, edges: ABOVE_TAB_BAR };
  if (state.loading) {
    return (
      <Screen {...frame}>
        <BusyState message="Loading guest..." />
      </Screen>
    );
  }

  // The form is several screens long, so a refusal stands by the button that met it.
  const footer = (
    <>
      <Notice kind="error" message={state.message} />
      <Row
        align="stretch"
        style={[styles.actions, { backgroundColor: colors.rowBackground, borderColor: colors.rowBorder }]}
      >
        <Touchable
          aria-label={`Cancel ${isEditing ? 'editing' : 'creating'} guest`}
          accessibilityHint="Returns to the previous screen without saving changes"
          disabled={locked}
          onPress={go.back}
          style={[styles.cancel, { backgroundColor: colors.cancelBackground, borderColor: colors.cancelBorder }]}
          hoverStyle={{ backgroundColor: colors.cancelPressedBackground }}
          pressStyle={{ backgroundColor: colors.cancelPressedBackground }}
        >
          <Text variant="strong" style={{ color: colors.cancelText }}>
            Cancel
          </Text>
        </Touchable>
        <Button
          large
          label={isEditing ? 'Save Changes' : 'Create Guest'}
          busy={state.saving}
          disabled={locked && !state.saving}
          onPress={() => void flow.save()}
          style={styles.save}
        />
      </Row>
    </>
  );

  return (
    <Screen {...frame} scroll="hint" footer={footer}>
      <Stack gap="xs">
        <Text variant="eyebrow" tone="warning">
          {isCannabis ? 'CANNABIS GUEST' : 'GUEST PROFILE'}
        </Text>
        <Text variant="heading">{isEditing ? 'Update guest details' : 'Welcome a new guest'}</Text>
        <Text tone="muted">
          {isCannabis
            ? 'Save the essentials now. Purchase eligibility is checked when starting an order.'
            : 'Start with the essentials. Add contact and address details when useful.'}
        </Text>
        <Text variant="caption" tone="muted">
          * Required to save
        </Text>
      </Stack>
      {!isEditing && !params.returnToPos && (
        <Button variant="secondary" icon="id-card" label="Scan ID to fill guest details" onPress={go.toScanner} />
      )}
      <Notice kind="error" message={params.scanReviewReason} />
      <GuestFormCards flow={flow} state={state} />
      {isEditing && (
        <Button
          variant="danger"
          icon="trash"
          label="Delete Guest"
          busy={state.deleting}
          disabled={locked && !state.deleting}
          onPress={() => void flow.remove()}
        />
      )}
    </Screen>
  );
}

const styles = StyleSheet.create({
  actions: { margin: -space.sm, marginTop: -space.xs, padding: space.sm, borderWidth: 1, borderRadius: 20 },
  cancel: { flex: 1, alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderRadius: 14 },
  save: { flex: 2 },
});
