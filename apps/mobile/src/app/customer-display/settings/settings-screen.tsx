/*
 * Lays out the customer display settings on one page, where a single running flow gives the
 * sections their state and handlers; the link section takes just the station's id.
 */
import { SettingsParityShell } from '@brivel/ui';
import { useRunningFlow } from '../../common';
import { LinkSection, PairingSection, StationSection } from './pairing-sections';
import { createDisplaySettingsFlow } from './settings-flow';
import { DevicesSection, SecondScreenSection, SessionSection } from './station-sections';

export function CustomerDisplaySettingsScreen() {
  // Shared by the sections, so that they work on one station and one set of devices.
  const [flow, state] = useRunningFlow(createDisplaySettingsFlow);
  return (
    <SettingsParityShell
      title="Customer Display"
      subtitle="Pair checkout displays"
      loading={state.loading}
      error={state.error}
      onRefresh={flow.load}
    >
      <StationSection flow={flow} state={state} />
      <LinkSection stationId={state.stationId} />
      <PairingSection flow={flow} state={state} />
      <SessionSection flow={flow} state={state} />
      <SecondScreenSection flow={flow} state={state} />
      <DevicesSection flow={flow} state={state} />
    </SettingsParityShell>
  );
}
