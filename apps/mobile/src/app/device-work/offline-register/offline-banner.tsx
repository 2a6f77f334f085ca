/*
 * Tells the person at the register how the device's unsent work stands, and renders nothing while
 * there is nothing to tell. It works from its props alone: one headline by priority, then the
 * counts that aren't zero, then a retry button if there are failures and the caller gave a
 * handler.
 */
import { Button, makeStyles, sizes, space, Text } from '@brivel/ui';
import { StyleSheet, View } from 'react-native';

export interface OfflineBannerProps {
  readonly isOnline: boolean;
  /**
   * Left out, it counts as not syncing.
   */
  readonly isSyncing?: boolean;
  readonly pendingSyncCount: number;
  readonly failedSyncCount: number;
  readonly onRetrySync?: () => void;
}

/**
 * The order sets the priority: a lost connection hides a running sync, and a running sync hides
 * failures. Online and idle with 2 pending and 1 failed, the headline is "Device changes need
 * review", and the counts follow as "2 pending" and "1 failed".
 */
function statusText({ isOnline, isSyncing, failedSyncCount }: OfflineBannerProps): string {
  if (!isOnline) return 'Connection unavailable';
  if (isSyncing) return 'Syncing device work…';
  return failedSyncCount > 0 ? 'Device changes need review' : 'Device changes queued';
}

export function OfflineBanner(props: OfflineBannerProps) {
  const { isOnline, isSyncing = false, pendingSyncCount, failedSyncCount, onRetrySync } = props;
  const styles = useStyles();
  // All four conditions must hold. Offline, the banner therefore stands even with both counts at
  // zero.
  if (isOnline && !isSyncing && pendingSyncCount === 0 && failedSyncCount === 0) return null;
  // Decides on the red count, the note on automatic retries and the retry button together. The
  // button is disabled while offline or syncing.
  const hasFailed = failedSyncCount > 0;
  return (
    <View role="status" aria-live="polite" style={styles.banner}>
      <View style={[StyleSheet.absoluteFill, isOnline ? styles.waiting : styles.offline]} />
      <View style={[styles.dot, !isOnline && styles.offlineDot]} />
      <View style={styles.words}>
        <Text variant="strong">{statusText(props)}</Text>
        {pendingSyncCount > 0 && <Text tabular>{`${pendingSyncCount} pending`}</Text>}
        {hasFailed && <Text variant="strong" tone="danger" tabular>{`${failedSyncCount} failed`}</Text>}
        {hasFailed && <Text variant="caption">Retries automatically with backoff while online.</Text>}
      </View>
      {hasFailed && onRetrySync && (
        <Button label="Retry now" variant="secondary" disabled={!isOnline || isSyncing} onPress={() => onRetrySync()} />
      )}
    </View>
  );
}

/**
 * The tinted layer fills the banner from behind and is the first child, so that the dot and the
 * words are drawn on top of it.
 */
const useStyles = makeStyles((theme) => ({
  banner: {
    minHeight: sizes.touch - space.sm,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: space.lg,
    paddingVertical: space.xs,
    backgroundColor: theme.surface,
  },
  waiting: { backgroundColor: theme.warningLight, borderBottomWidth: 1, borderBottomColor: theme.warning },
  offline: { backgroundColor: theme.dangerLight, borderBottomWidth: 1, borderBottomColor: theme.danger },
  dot: { width: 10, height: 10, borderRadius: 5, backgroundColor: theme.primary },
  offlineDot: { backgroundColor: theme.danger },
  words: { flex: 1, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: space.md },
}));
