import { useConnectivityStore } from '@brivel/core';
import { Button, makeStyles, Row, space, Text, toneColor, useInsets, useLayout, useTheme } from '@brivel/ui';
import { View } from 'react-native';

interface OfflineRegisterHeaderProps {
  readonly onReview: () => void;
  readonly onReturn: () => void;
  readonly onCheckConnection: () => void;
}

export function OfflineRegisterHeader({ onReview, onReturn, onCheckConnection }: OfflineRegisterHeaderProps) {
  const styles = useStyles();
  const theme = useTheme();
  const { isSplit } = useLayout();
  const { top, left, right } = useInsets();
  const isConnected = useConnectivityStore((state) => state.networkConnected && state.serverReachable);
  const isChecking = useConnectivityStore((state) => state.status === 'checking');

  return (
    <View aria-live="polite" style={[styles.header, { paddingTop: top, paddingLeft: left, paddingRight: right }]}>
      <View style={[styles.content, isSplit && styles.sideBySide]}>
        <View style={isSplit && styles.fill}>
          <Row gap="sm">
            <Text variant="strong">Brivel</Text>
            <View style={[styles.dot, { backgroundColor: toneColor(theme, isConnected ? 'success' : 'warning') }]} />
            <Text variant="strong">{isConnected ? 'On-device register' : 'Offline register'}</Text>
          </Row>
          <Text variant="caption" tone="muted">
            {isConnected
              ? 'Connection available. Finish or save your sale before returning to the main app.'
              : 'Working on this device while the main app is unavailable.'}
          </Text>
        </View>
        <Row gap="sm">
          <View style={styles.action}>
            <Button
              variant="secondary"
              label="Review device work"
              aria-label="Review recovery status"
              onPress={onReview}
            />
          </View>
          <View style={styles.action}>
            {isConnected ? (
              <Button label="Return to main app" busy={isChecking} onPress={onReturn} />
            ) : (
              <Button
                label="Check connection"
                aria-label="Check POS connection"
                busy={isChecking}
                onPress={onCheckConnection}
              />
            )}
          </View>
        </Row>
      </View>
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  header: { backgroundColor: theme.surface, borderBottomWidth: 1, borderBottomColor: theme.border },
  content: { gap: space.sm, paddingHorizontal: space.lg, paddingVertical: space.sm },
  sideBySide: { flexDirection: 'row', alignItems: 'center', gap: space.lg },
  fill: { flex: 1 },
  action: { flexGrow: 1, flexShrink: 1 },
  dot: { width: 10, height: 10, borderRadius: 5 },
}));
