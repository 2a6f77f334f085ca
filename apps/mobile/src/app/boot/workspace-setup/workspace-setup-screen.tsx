import { useAuthStore, useWorkspaceStore } from '@brivel/core';
import { BusyState, Button, Grid, Notice, Row, Screen, Stack, Text, useLayout } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import { OverlayPermissionPrompt } from '../../auth';
import { useRunningFlow } from '../../common';
import { clearMobileSession } from '../../session';
import { OptionGrid } from './option-grid';
import { createWorkspaceSetupFlow } from './workspace-setup-flow';
import { workspaceSetupTexts } from './workspace-setup-texts';

const WIDTH = 1000;
const BELOW_BANNER = ['left', 'right', 'bottom'] as const;

/** The last step before the register: who works here, at which station and with which drawer. */
export function WorkspaceSetupScreen({ recoverySurface = false }: { readonly recoverySurface?: boolean }) {
  const { isWide } = useLayout();
  const [flow, { loading, loadFailed, error, action }] = useRunningFlow(createWorkspaceSetupFlow);
  const workspace = useWorkspaceStore((state) => state);
  const profileName = useAuthStore((account) => account.profileName);
  const edges = recoverySurface ? BELOW_BANNER : undefined;

  if (loading) {
    return (
      <Screen edges={edges}>
        <BusyState message="Loading workspace..." />
      </Screen>
    );
  }

  const grids = [
    { part: 'cashier', items: workspace.cashiers, selectedId: workspace.selectedCashierId, choose: flow.chooseCashier },
    { part: 'station', items: workspace.stations, selectedId: workspace.selectedStationId, choose: flow.chooseStation },
    { part: 'drawer', items: workspace.drawers, selectedId: workspace.selectedDrawerId, choose: flow.chooseDrawer },
  ] as const;
  const running = action !== null;
  // A list that could not be read is not an empty one.
  const isNews = ({ items }: { readonly items: readonly unknown[] }) => items.length > 0 || !loadFailed;

  const footer = (
    <>
      {/* The lists may be long, and here a failure is seen wherever they are scrolled to. */}
      <Notice kind="error" message={error} />
      {(loadFailed || grids.some(({ items }) => items.length === 0)) && (
        <Button
          variant="secondary"
          icon="sync"
          label="Try again"
          disabled={running}
          onPress={() => void flow.reload()}
        />
      )}
      <Row justify="space-between" style={styles.actions}>
        <Button
          large
          label="Open register"
          busy={action === 'open-register'}
          busyLabel="Opening register…"
          disabled={running || grids.some(({ selectedId }) => selectedId === null)}
          onPress={() => void flow.openRegister()}
          testID="workspace.open-register"
          style={styles.open}
        />
        <Button
          variant="quiet"
          label="Sign Out"
          disabled={running}
          onPress={() => void clearMobileSession()}
          testID="workspace.sign-out"
        />
      </Row>
    </>
  );

  return (
    <Screen width={WIDTH} edges={edges} footer={footer}>
      <Stack gap="xl" style={isWide && styles.roomy}>
        <Stack gap="xs">
          <Text variant="eyebrow" tone="primary">
            {recoverySurface ? 'REGISTER SETUP' : 'Brivel'}
          </Text>
          <Text variant="title">{workspaceSetupTexts.welcome(profileName)}</Text>
          <Text tone="muted">Confirm the cashier, station, and drawer before opening the register.</Text>
        </Stack>
        <Grid columns={isWide ? 3 : 1} gap="xl">
          {grids.filter(isNews).map(({ choose, ...grid }) => (
            <OptionGrid
              key={grid.part}
              {...grid}
              title={workspaceSetupTexts.titles[grid.part]}
              onSelect={(id) => void choose(id)}
              disabled={running}
              busy={action === grid.part}
            />
          ))}
        </Grid>
      </Stack>
      <OverlayPermissionPrompt mode="postPin" compact />
      <OverlayPermissionPrompt mode="setup" compact />
    </Screen>
  );
}

const styles = StyleSheet.create({
  roomy: { paddingTop: 40 },
  actions: { flexDirection: 'row-reverse' },
  open: { flex: 1, maxWidth: 318 },
});
