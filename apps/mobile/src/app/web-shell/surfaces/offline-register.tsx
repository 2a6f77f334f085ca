import { useStore } from '@brivel/core';
import { Button, makeStyles, Overlay, space, useInsets } from '@brivel/ui';
import { useMemo, type ReactNode } from 'react';
import { View } from 'react-native';
import { SafeAreaInsetsContext } from 'react-native-safe-area-context';
import { RecoveryReviewScreen } from '../../device-work';
import { OfflineRegisterHeader } from './offline-register-header';
import type { OfflineRegisterMode } from './offline-register-mode';

interface OfflineRegisterProps {
  readonly mode: OfflineRegisterMode;
  readonly onCheckConnection: () => void;
  readonly children: ReactNode;
}

/** The device's own screens under the header that leads back to the web register. */
export function OfflineRegister({ mode, onCheckConnection, children }: OfflineRegisterProps) {
  const styles = useStyles();
  const { isReturning, isReviewOpen } = useStore(mode, (state) => state);
  const insets = useInsets();
  const belowHeader = useMemo(() => ({ ...insets, top: 0 }), [insets]);

  return (
    <View style={[styles.fill, isReturning && styles.untouchable]}>
      <OfflineRegisterHeader
        onReview={mode.openReview}
        onReturn={() => void mode.confirmReturn()}
        onCheckConnection={onCheckConnection}
      />
      <SafeAreaInsetsContext value={belowHeader}>
        {children}
        {isReviewOpen && (
          <Overlay aria-label="Device work" onClose={mode.closeReview}>
            <View style={[styles.fill, { paddingTop: insets.top }]}>
              <View style={[styles.back, { marginLeft: insets.left }]}>
                <Button icon="arrow-left" label="Back to register" onPress={mode.closeReview} />
              </View>
              <RecoveryReviewScreen active />
            </View>
          </Overlay>
        )}
      </SafeAreaInsetsContext>
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  fill: { flex: 1, backgroundColor: theme.bg },
  untouchable: { pointerEvents: 'none' },
  back: { alignSelf: 'flex-start', paddingHorizontal: space.lg, paddingVertical: space.sm },
}));
