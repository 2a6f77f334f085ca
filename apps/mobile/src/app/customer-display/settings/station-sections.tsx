/*
 * Renders three cards of the display settings: the station's active session, the screens attached
 * to this device, and the paired displays. The components keep no state of their own: a press goes
 * to a method of the flow, and what they show next comes from the state passed in. The native
 * display module is asked directly for one thing, whether it is supported here.
 */
import { relativeSeen, stationName } from '@brivel/api';
import { AmountRow, PillButton, Row, SectionCard, SettingsEmptyState, SmallButton, Stack, Text } from '@brivel/ui';
import { nativeCustomerDisplay } from '../screen/native-display';
import { displayTitle, type DisplaySettings } from './settings-flow';

/**
 * While `busy` is set, the clear button is disabled and relabelled, so a second press can't start
 * another clear.
 */
export function SessionSection({ flow, state: { session, busy } }: DisplaySettings) {
  // Stands in where the session itself lacks a value: without a version of its own, a session
  // whose snapshot has version 7 shows 7, and `Unknown` needs both to be missing. A version of 0
  // still shows as 0.
  const snapshot = session?.snapshot;
  return (
    <SectionCard title="Active Session" subtitle={session?.status || 'No active display session'}>
      {session ? (
        <>
          <Stack gap="xs">
            <AmountRow label="Session" value={String(session.sessionId ?? '')} />
            <AmountRow label="Version" value={String(session.version ?? snapshot?.version ?? 'Unknown')} />
            <AmountRow label="Payment" value={snapshot?.paymentStatus || 'Unknown'} />
            <AmountRow label="Order type" value={snapshot?.orderTypeLabel || 'Unknown'} />
            <AmountRow label="Last POS update" value={relativeSeen(session.lastPosUpdateAt ?? snapshot?.updatedAt)} />
            <AmountRow label="Last display seen" value={relativeSeen(session.lastDisplaySeenAt)} />
          </Stack>
          <Row>
            <SmallButton
              variant="danger"
              label={busy ? 'Clearing...' : 'Clear display session'}
              disabled={busy}
              onPress={flow.clearSession}
            />
          </Row>
        </>
      ) : (
        <SettingsEmptyState title="No active display session for this station." />
      )}
    </SectionCard>
  );
}

export function SecondScreenSection({ flow, state }: DisplaySettings) {
  // Without support, launching and dismissing are disabled, but refreshing the list stays
  // possible. Launching needs a station as well.
  const isSupported = nativeCustomerDisplay.isSupported();
  // A screen without a name is labelled by its id: screen 2 at 1280 by 800 reads `Display 2
  // (1280x800)`.
  return (
    <SectionCard
      title="Native Display Bridge"
      subtitle="Android can mirror the active checkout session to an attached customer-facing display."
    >
      <Stack gap="none">
        <Text tone="muted">Status</Text>
        <Text role="status">{state.screenStatus}</Text>
      </Stack>
      {state.screens.length === 0 ? (
        <SettingsEmptyState
          title="No native displays detected."
          detail="Pair a public display by URL, or attach an Android presentation display when supported."
        />
      ) : (
        <Row wrap>
          {state.screens.map(({ id, name, width, height }) => (
            <PillButton
              key={id}
              label={`${name || `Display ${id}`} (${width}x${height})`}
              active={id === state.screenId}
              onPress={() => flow.selectScreen(id)}
            />
          ))}
        </Row>
      )}
      <Row wrap>
        <SmallButton variant="ghost" label="Refresh native displays" onPress={flow.refreshScreens} />
        <SmallButton label="Launch active session" disabled={!isSupported || !state.stationId} onPress={flow.launch} />
        <SmallButton variant="ghost" label="Dismiss native display" disabled={!isSupported} onPress={flow.dismiss} />
      </Row>
    </SectionCard>
  );
}

/**
 * The subtitle counts disabled devices too: two active and one disabled read `3 paired`.
 */
export function DevicesSection({ flow, state: { devices, stations } }: DisplaySettings) {
  // The handlers discard the promises of toggling and removing, so a card doesn't wait for them;
  // it changes when new `devices` arrive.
  return (
    <SectionCard title="Paired Devices" subtitle={`${devices.length} paired`}>
      {devices.length === 0 && <SettingsEmptyState title="No paired displays for this station." />}
      {devices.map((display) => (
        <SectionCard key={display.id} title={displayTitle(display)} subtitle={stationName(stations, display.stationId)}>
          <Stack gap="xs">
            <AmountRow label="Status" value={display.active ? 'Active' : 'Disabled'} />
            <AmountRow label="Last seen" value={relativeSeen(display.lastSeenAt)} />
          </Stack>
          <Row wrap>
            <SmallButton
              variant="ghost"
              label={display.active ? 'Disable' : 'Enable'}
              onPress={() => void flow.toggleDevice(display)}
            />
            <SmallButton variant="danger" label="Remove" onPress={() => void flow.removeDevice(display)} />
          </Row>
        </SectionCard>
      ))}
    </SectionCard>
  );
}
