import { useStore } from '@brivel/core';
import { BelowBanner, Button, makeStyles, Overlay, space, useInsets } from '@brivel/ui';
import type { ReactNode } from 'react';
import { View } from 'react-native';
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

  return (
    <View style={[styles.fill, isReturning && styles.untouchable]}>
      <OfflineRegisterHeader
        onReview={mode.openReview}
        onReturn={() => void mode.confirmReturn()}
        onCheckConnection={onCheckConnection}
      />
      <BelowBanner>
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
      </BelowBanner>
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  fill: { flex: 1, backgroundColor: theme.bg },
  untouchable: { pointerEvents: 'none' },
  back: { alignSelf: 'flex-start', paddingHorizontal: space.lg, paddingVertical: space.sm },
}));
