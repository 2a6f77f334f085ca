/*
 * Draws three cards of the display settings: the choice of station, the link that a display opens,
 * and the answer to its pairing code. The station and pairing cards draw the flow's state and call
 * its methods, keeping no state of their own. The link card needs just the station, and takes the
 * tenant and store from the sign-in.
 */
import { PAIRING_CODE_LENGTH } from '@brivel/api';
import { apiRuntimeConfig, useAuthStore } from '@brivel/core';
import {
  generateQrCodeMatrix,
  PillButton,
  PlainInput,
  QrMatrixView,
  Row,
  SectionCard,
  SettingsEmptyState,
  SmallButton,
  Stack,
  Text,
  type QrMatrix,
} from '@brivel/ui';
import { useMemo } from 'react';
import type { DisplaySettings } from './settings-flow';

/**
 * Pressing the station that is already active still does something: the flow then reads its
 * displays again.
 */
export function StationSection({ flow, state }: DisplaySettings) {
  return (
    <SectionCard title="Station" subtitle="Choose which station the display should follow.">
      {state.stations.length === 0 ? (
        <SettingsEmptyState title="No stations found for this store." />
      ) : (
        <Row wrap>
          {state.stations.map(({ id, stationName }) => (
            <PillButton
              key={id}
              label={stationName || `Station ${id}`}
              active={id === state.stationId}
              onPress={() => void flow.selectStation(id)}
            />
          ))}
        </Row>
      )}
    </SectionCard>
  );
}

/** A display is a page of the main app, so without that app's address there is no link. */
function displayLink(tenant: string | null, storeId: number | null, stationId: number | null): string | null {
  const { webAppBaseUrl } = apiRuntimeConfig;
  // Any missing part gives no link at all, and an id of 0 counts as missing.
  if (!webAppBaseUrl || !tenant || !storeId || !stationId) return null;
  const query = new URLSearchParams({ tenant, storeId: String(storeId), stationId: String(stationId) });
  // The query stands after the "#", so it belongs to the fragment: a browser leaves it out of the
  // page request, and the page itself has to read it. Store 3 and station 7 end it with
  // `storeId=3&stationId=7`.
  return `${webAppBaseUrl}#/customer-display?${query.toString()}`;
}

function qrCodeOf(link: string | null): QrMatrix | null {
  try {
    return link ? generateQrCodeMatrix(link) : null;
  } catch {
    // A link that is too long for a code can still be typed.
    return null;
  }
}

/**
 * A missing station is named first, even if the address is missing too. The address is blamed only
 * once a station is chosen.
 */
const missingLink = (stationId: number | null) =>
  stationId && !apiRuntimeConfig.webAppBaseUrl
    ? {
        title: 'A phone or tablet can’t open a display from here.',
        detail: 'The main app address is not configured in this build.',
      }
    : { title: 'Select a station to create a display link.' };

export function LinkSection({ stationId }: { readonly stationId: number | null }) {
  const link = useAuthStore(({ tenantSlug, storeId }) => displayLink(tenantSlug, storeId, stationId));
  // The link is a string and compares by its text, so the code is computed again only when that
  // text changes.
  const matrix = useMemo(() => qrCodeOf(link), [link]);
  return (
    <SectionCard
      title="Display Link"
      subtitle="Open this on the customer-facing phone or tablet, then approve its code."
    >
      {matrix ? <QrMatrixView matrix={matrix} /> : <SettingsEmptyState {...missingLink(stationId)} />}
      {link && (
        <Stack gap="none">
          <Text tone="muted">URL</Text>
          <Text selectable>{link}</Text>
        </Stack>
      )}
    </SectionCard>
  );
}

export function PairingSection({ flow, state }: DisplaySettings) {
  // The state holds the normalized code, so "ab-c" counts as three characters. The flow itself
  // refuses only an empty code; the full length is required here, for both buttons and for the
  // keyboard's submit key.
  const canAnswer = !state.busy && state.pairingCode.length === PAIRING_CODE_LENGTH;
  return (
    <SectionCard title="Approve Pairing Code">
      <PlainInput
        label="Pairing code"
        placeholder="ABC123"
        autoCorrect={false}
        value={state.pairingCode}
        onChangeText={flow.setPairingCode}
        onSubmitEditing={canAnswer ? flow.approve : undefined}
      />
      <Row wrap>
        <SmallButton label="Approve display" disabled={!canAnswer} onPress={flow.approve} />
        <SmallButton variant="ghost" label="Reject" disabled={!canAnswer} onPress={flow.reject} />
      </Row>
    </SectionCard>
  );
}
