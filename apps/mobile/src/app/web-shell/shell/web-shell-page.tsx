/*
 * Renders the hosted page and connects it to its shell. Before the page's own content, a joined
 * script tells it the start id, storage state, theme, layout and session; afterwards its messages,
 * loads and errors go to the shell's handlers. The startup store decides when the web view is
 * built anew, and external links are opened outside it.
 */
import {
  buildNativeThemeInjection,
  useAuthStore,
  useConnectivityStore,
  useNativeThemeStore,
  useStore,
} from '@brivel/core';
import { device } from '@brivel/device';
import { useOfflineDbStatus } from '@brivel/offline';
import { Button, getAndroidContentTopInset, makeStyles, space } from '@brivel/ui';
import { View } from 'react-native';
import { buildWebShellInitialUrl, classifyWebShellNavigation, isLoopbackAddress } from '../page/addresses';
import { nativeStorageStateScript, WEB_SHELL_BACK_SETUP_SCRIPT } from '../page/page-scripts';
import { buildSessionInjection } from '../page/session-script';
import { webShellStartupScript } from '../start-up/startup-script';
import { HostedWebView } from './hosted-web-view';
import { usePageLayout } from './use-web-shell';
import type { WebShell } from './web-shell';

interface WebShellPageProps {
  readonly shell: WebShell;
  readonly initialHashRoute?: string;
  /**
   * Not enough by itself: the bar also needs the network to be gone.
   */
  readonly offersOfflineRegister: boolean;
}

/**
 * Puts the start id into the page, which sends it back in WEB_STARTUP_READY, so the shell can tell
 * the current try from an earlier one.
 */
function useScriptBeforeContent(startId: string): string {
  const { ready, status } = useOfflineDbStatus();
  const theme = useNativeThemeStore((state) => state.preference);
  const tenant = useAuthStore((state) => state.tenantSlug);
  const token = useAuthStore((state) => state.token);
  // The line breaks keep the end of one script from running into the start of the next. The layout
  // hook inside the list is called on every render, as hooks must be.
  return [
    webShellStartupScript(startId),
    nativeStorageStateScript(ready, status),
    WEB_SHELL_BACK_SETUP_SCRIPT,
    buildNativeThemeInjection(theme),
    buildSessionInjection({ ...usePageLayout(), mode: 'document-start', tenant, token }),
  ].join('\n');
}

function openElsewhereIfExternal(url: string, baseAddress: string): boolean {
  const isExternal = classifyWebShellNavigation(url, baseAddress) === 'external';
  // A register may have no browser; the page then simply stays.
  if (isExternal) device.links.open(url.trim()).catch(() => undefined);
  // True is not yet permission to load. For a tel address this returns true, since it is not
  // external, but `HostedWebView` still refuses it as untrusted; it is neither loaded nor opened.
  return !isExternal;
}

export function WebShellPage({ shell, initialHashRoute, offersOfflineRegister }: WebShellPageProps) {
  const { baseAddress, attach } = shell;
  const styles = useStyles();
  // `loadKey` is the web view's key, so a new one throws the old view away and loads the page from
  // the start. `startId` goes into the script, and `loading` hides the unfinished page from screen
  // readers.
  const { loadKey, startId, loading } = useStore(shell.startup, (state) => state);
  const { insets, navigationBarInset } = usePageLayout();
  const hasNetwork = useConnectivityStore((state) => state.networkConnected);
  const script = useScriptBeforeContent(startId);

  // The bottom padding belongs to the outer view, so the navigation bar covers neither the page
  // nor the offline bar below it. Plain http is allowed only if the base address is a loopback
  // address.
  return (
    <View
      style={[styles.page, { paddingTop: getAndroidContentTopInset(insets.top), paddingBottom: navigationBarInset }]}
    >
      <HostedWebView
        key={loadKey}
        ref={attach}
        url={buildWebShellInitialUrl(baseAddress, initialHashRoute)}
        allowedOrigin={baseAddress}
        allowDevelopmentHttp={isLoopbackAddress(baseAddress)}
        scriptBeforeContent={script}
        isHiddenFromAccessibility={loading}
        shouldLoad={(url) => openElsewhereIfExternal(url, baseAddress)}
        onMessage={shell.receive}
        onLoadStart={shell.loadStarted}
        onLoadEnd={shell.loadEnded}
        onError={shell.loadFailed}
        onHttpError={shell.httpFailed}
      />
      {offersOfflineRegister && !hasNetwork && (
        <View style={styles.offlineBar}>
          <Button
            label="No internet connection · Use offline register"
            aria-label="Use offline register"
            onPress={shell.askForOfflineRegister}
          />
        </View>
      )}
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  page: { flex: 1, backgroundColor: theme.bg },
  // Below the page, not over it: the page's own main action stands at its foot.
  offlineBar: { paddingHorizontal: space.sm, paddingTop: space.sm, borderTopWidth: 1, borderTopColor: theme.border },
}));
