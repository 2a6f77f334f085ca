/*
 * Shows the settings page for protected print templates. The outer component works out who is at
 * which register and gives each such combination its own inner component. The inner one creates a
 * flow only after the mode card reports that templates are chosen, starts it, and passes its state
 * to the workspace below; until then a short hint stands there.
 */
import { isAdminOrManagerRole, useActiveCashierSession, useAuthStore, useWorkspaceStore } from '@brivel/core';
import { nativePrintManagementRole } from '@brivel/printing';
import { Row, SettingsParityShell, SmallButton, Text } from '@brivel/ui';
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { useAppNavigation, type SettingsRoutes } from '../../common';
import { PrintTemplateModeCard } from '../../printers';
import { PrintTemplatesWorkspace } from './print-templates-workspace';
import { createTemplatesFlow } from './templates-flow';

export function PrintTemplatesScreen() {
  const { tenantSlug, loginIdentity, storeId, profileRole } = useAuthStore((account) => account);
  const stationId = useWorkspaceStore((workspace) => workspace.selectedStationId);
  const session = useActiveCashierSession();
  const role = nativePrintManagementRole(profileRole, session);
  // Nobody inherits a draft or an approval from the person or register before.
  const owner = [tenantSlug, loginIdentity, storeId, stationId, session.cashierId, session.cashierRole, role].join(':');
  // As the key, `owner` makes React mount everything anew when one part of it changes. If cashier
  // 6 takes over from cashier 5, the choice returns to false and the old flow is closed.
  return <PrintTemplatesModeWorkspace key={owner} {...{ owner, storeId, role }} />;
}

/**
 * Stands in while there is no flow, because hooks can't be called conditionally. It lives outside
 * the component so that `subscribe` stays the same function and React doesn't subscribe again at
 * each render.
 */
const NO_FLOW = { subscribe: () => () => {}, getState: () => null };

/** The mode card and the workspace share one frame, so that a phone scrolls them as one page. */
function PrintTemplatesModeWorkspace({
  owner,
  storeId,
  role,
}: {
  readonly owner: string;
  readonly storeId: number | null;
  readonly role: string | null;
}) {
  const navigation = useAppNavigation<SettingsRoutes>();
  // Stays false until the mode card calls `onEnabledChange`.
  const [isChosen, setChosen] = useState(false);
  // Memoised because a flow holds state: a new one at each render would be started and closed over
  // and over.
  const flow = useMemo(() => (isChosen ? createTemplatesFlow(storeId, owner) : null), [isChosen, storeId, owner]);
  // `start` returns the function that closes the flow, which React runs as the cleanup when the
  // flow changes or the screen goes.
  useEffect(() => flow?.start(), [flow]);
  const { subscribe, getState } = flow ?? NO_FLOW;
  const state = useSyncExternalStore(subscribe, () => getState());

  return (
    <SettingsParityShell
      title="Protected printing templates"
      subtitle="Labels and customer receipts · native Android and iOS"
      error={state?.error}
      onRefresh={flow ? () => void flow.workspace.run(flow.workspace.refresh) : undefined}
      backDisabled={Boolean(state?.editor)}
    >
      <Row>
        <SmallButton variant="ghost" label="Back to settings" onPress={() => navigation.goBack()} />
      </Row>
      <PrintTemplateModeCard showOpen={false} onEnabledChange={setChosen} />
      {flow && state ? (
        <PrintTemplatesWorkspace
          flow={flow}
          state={state}
          storeId={storeId}
          isManager={isAdminOrManagerRole(role)}
          onPrinters={() => navigation.navigate('Printers')}
        />
      ) : (
        <Text tone="muted">Existing printing is selected. Opt in above to manage protected templates and logos.</Text>
      )}
    </SettingsParityShell>
  );
}
