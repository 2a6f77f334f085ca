import { device } from '@brivel/device';
import { WebShellLoading } from '@brivel/ui';
import { createContext, useContext, useEffect, useMemo, useState, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { StorageStatus } from '../page/page-scripts';

export interface StartupDocumentState {
  readonly loading: boolean;
  readonly onRetry?: () => void;
  readonly onShowDetails?: () => void;
  readonly onUseOfflineRegister?: () => void;
}

interface StartupFrameControl {
  readonly setStorageStatus: (status: StorageStatus) => void;
  readonly setDocument: (document: StartupDocumentState) => void;
}

interface AndroidStartupFrameProps {
  readonly enabled: boolean;
  readonly sessionReady: boolean;
  readonly children?: ReactNode;
}

const Control = createContext<StartupFrameControl | null>(null);

/** Null unless an enabled frame stands above the caller. */
export const useAndroidStartupFrame = (): StartupFrameControl | null => useContext(Control);

/** One cover from the app's first moment until the web register can be used. Everything starts behind it. */
export function AndroidStartupFrame({ enabled, sessionReady, children }: AndroidStartupFrameProps) {
  const [storage, setStorageStatus] = useState<StorageStatus>('opening');
  const [{ loading, ...ways }, setDocument] = useState<StartupDocumentState>({ loading: true });
  const control = useMemo(() => ({ setStorageStatus, setDocument }), []);
  // A failure of the storage has a card of its own, which must be seen.
  const isWaiting = storage !== 'failed' && (storage === 'opening' || loading);
  const covered = enabled && (!sessionReady || isWaiting);

  useEffect(() => {
    if (enabled) device.log.info(`[BrivelDiag] startupCover loading=${covered}`);
  }, [enabled, covered]);

  return (
    <Control value={enabled ? control : null}>
      <View style={styles.fill} aria-hidden={covered || undefined}>
        {children}
      </View>
      {covered && <WebShellLoading document safeArea {...ways} />}
    </Control>
  );
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
