import { brivelApi } from '@brivel/api';
import {
  actingCashierId,
  currentRegisterScope,
  getNativeRegisterAccess,
  lockNativeRegister,
  useAuthStore,
} from '@brivel/core';
import { Button, makeStyles, Row, space, Stack, Text } from '@brivel/ui';
import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query';
import { useFlow } from '../../common';
import { isAuthorized, useRegisterAccess } from '../register-access';
import { isOnBreak, runningBreak } from '../time-clock/sessions';
import { useEmployeeManagementFeature } from '../time-clock/use-employee-management-feature';
import { WORKDAY_QUERIES } from '../time-clock/workday-queries';
import { NativeBreakStatusLabel } from './break-status-label';
import { createEndBreakFlow } from './end-break-flow';

const POLL_MS = 30_000;

/** In the open register's header. A break begins at the lock card; a running one can be ended here. */
export function NativePosBreakIndicator() {
  const styles = useStyles();
  const queryClient = useQueryClient();
  const [flow, { running, failure }] = useFlow(() => createEndBreakFlow(queryClient));
  const storeId = useAuthStore((account) => account.storeId);
  const scope = useRegisterAccess(currentRegisterScope);
  const userId = useRegisterAccess(actingCashierId);
  const { enabled } = useEmployeeManagementFeature(storeId);
  const isShown = useRegisterAccess(isAuthorized) && enabled;
  // A sale keeps the lock waiting until its receipt has come out or failed.
  const isLocking = useRegisterAccess(() => getNativeRegisterAccess().lockRequested);

  const statusKey = [WORKDAY_QUERIES, 'status', scope, userId];
  const { data: status } = useQuery({
    queryKey: statusKey,
    queryFn: storeId && userId ? () => brivelApi.workforce.status(storeId, userId) : skipToken,
    // Not by skipping: a read that is being retried when the register locks would find no function to call.
    enabled: isShown,
    staleTime: 0,
    refetchInterval: POLL_MS,
  });
  if (!isShown) return null;

  const session = status?.activeSession;
  const onBreak = isOnBreak(session);
  function endBreak(): void {
    if (session && storeId && userId) void flow.run({ scope, storeId, userId, sessionId: session.id, statusKey });
  }

  return (
    <Row
      wrap
      justify="flex-end"
      role="group"
      aria-label="Your break status"
      style={[styles.banner, onBreak && styles.onBreak]}
    >
      {onBreak && (
        <>
          <Stack gap="none" style={styles.words}>
            <NativeBreakStatusLabel startAt={runningBreak(session)?.startAt} />
            <Text variant="caption" tone="muted">
              Your working time resumes when you end your break.
            </Text>
            {failure?.scope === scope && failure.userId === userId && (
              <Text role="alert" tone="danger">
                {failure.message}
              </Text>
            )}
          </Stack>
          <Button label="End break & continue" busy={running} busyLabel="Ending break…" onPress={endBreak} />
        </>
      )}
      <Button
        variant="quiet"
        icon={onBreak ? undefined : 'coffee'}
        label={onBreak ? 'Break & shift options' : 'Go on break'}
        disabled={running}
        busy={isLocking}
        busyLabel="Locking…"
        onPress={() => lockNativeRegister('break')}
      />
    </Row>
  );
}

const useStyles = makeStyles((theme) => ({
  banner: { columnGap: 0 },
  onBreak: {
    width: '100%',
    marginVertical: space.xs,
    padding: space.sm,
    borderRadius: 12,
    backgroundColor: theme.warningLight,
  },
  words: { flexGrow: 1, flexShrink: 1, flexBasis: 320, paddingHorizontal: space.sm },
}));
