import { useAppForeground, useStore } from '@brivel/core';
import { device } from '@brivel/device';
import { WebShellLoading } from '@brivel/ui';
import { useEffect, useLayoutEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAndroidStartupFrame } from '../start-up/startup-frame';
import { NativeScanBridge, NativeTerminalBridge } from './device-layers';
import { useWebShell } from './use-web-shell';
import type { WebShell } from './web-shell';
import { WebShellFallback } from './web-shell-fallback';
import { WebShellPage } from './web-shell-page';

export interface WebShellScreenProps {
  /** The web register's page to begin with. */
  readonly initialHashRoute?: string;
  readonly onOpenOfflineRegister?: () => void;
}

/** The web register, with this device's readers, printers, scanners and scales lent to it. */
export function WebShellScreen({ initialHashRoute, onOpenOfflineRegister }: WebShellScreenProps) {
  const shell = useWebShell(onOpenOfflineRegister);
  const { isPrepared, fallbackMessage } = useStore(shell, (state) => state);
  const { loading, hasDocument } = useStore(shell.startup, (state) => state);
  const frame = useAndroidStartupFrame();
  usePageFocus(shell);

  const failure = shell.baseAddress ? fallbackMessage : 'Set BRIVEL_WEB_APP_URL to the Brivel web app URL.';
  const isCovered = failure === null && loading;
  const onShowDetails = hasDocument ? shell.showDetails : undefined;
  // Without a connection the page may load for minutes before it fails.
  const onUseOfflineRegister = onOpenOfflineRegister && shell.openOfflineRegister;
  useLayoutEffect(() => {
    frame?.setDocument({ loading: isCovered, onRetry: shell.retry, onShowDetails, onUseOfflineRegister });
    return () => frame?.setDocument({ loading: false });
  }, [frame, shell, isCovered, onShowDetails, onUseOfflineRegister]);

  return (
    <View style={styles.fill}>
      {failure !== null && (
        <WebShellFallback message={failure} onRetry={shell.retry} onOpenOfflineRegister={onOpenOfflineRegister} />
      )}
      {failure === null && isPrepared && (
        <WebShellPage
          shell={shell}
          initialHashRoute={initialHashRoute}
          offersOfflineRegister={!!onOpenOfflineRegister}
        />
      )}
      {isCovered && !frame && (
        <WebShellLoading
          document
          safeArea
          onRetry={shell.retry}
          onShowDetails={onShowDetails}
          onUseOfflineRegister={onUseOfflineRegister}
        />
      )}
      {/* Also over a page that has failed: a card may be in the reader. */}
      <NativeTerminalBridge payments={shell.payments} />
      <NativeScanBridge camera={shell.camera} />
    </View>
  );
}

/** A scanner that types like a keyboard reaches the page only while the web view has the focus. */
function usePageFocus(shell: WebShell): void {
  const foreground = useAppForeground();
  const isPaying = useStore(shell.payments, (state) => state.request !== null);
  const isScanning = useStore(shell.camera, (state) => state.request !== null);
  const { loading, hasDocument } = useStore(shell.startup, (state) => state);

  useEffect(() => {
    if (!foreground || isPaying || isScanning) return;
    device.log.info('[BrivelDiag] foregroundFocus');
    shell.focus();
  }, [shell, foreground, isPaying, isScanning]);

  useEffect(() => {
    device.log.info(`[BrivelDiag] webStartup loading=${loading} document=${hasDocument}`);
    if (loading || !hasDocument) return;
    shell.focus();
    device.log.info('[BrivelDiag] webView requestFocus issued');
  }, [shell, loading, hasDocument]);
}

const styles = StyleSheet.create({ fill: { flex: 1 } });
