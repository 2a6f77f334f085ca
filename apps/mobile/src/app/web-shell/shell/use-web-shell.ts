/*
 * Ties a web shell to a React screen. The hook gathers foreground, focus, session, storage and
 * layout on each render, creates and starts the shell, and hands it the fresh values through
 * `follow`. Pairing links are passed on while the screen is mounted.
 */
import { useAppForeground, usePrinterSessionScope } from '@brivel/core';
import { useOfflineDbStatus } from '@brivel/offline';
import { getAndroidNavigationBarBottomInset, getWebShellNativeTopInset, useInsets } from '@brivel/ui';
import { useIsFocused } from '@react-navigation/native';
import { useCallback, useEffect, useLayoutEffect, useMemo } from 'react';
import { useFlowInstance } from '../../common';
import { subscribeToMenuBoardPairingLinks } from '../../navigation';
import { buildSessionInjection } from '../page/session-script';
import { createWebShell, type ShellSurroundings, type WebShell } from './web-shell';

export function usePageLayout() {
  const { top, bottom } = useInsets();
  // The object stays the same until an inset changes, and the layout script's callback depends on
  // that.
  return useMemo(
    () => ({
      insets: { top, bottom },
      webShellTopInset: getWebShellNativeTopInset(top),
      navigationBarInset: getAndroidNavigationBarBottomInset(bottom),
    }),
    [top, bottom],
  );
}

/** Runs one web shell for as long as the calling screen is mounted, and tells it what goes on around it. */
export function useWebShell(onOpenOfflineRegister?: () => void): WebShell {
  const layout = usePageLayout();
  const around: ShellSurroundings = {
    foreground: useAppForeground(),
    focused: useIsFocused(),
    sessionScope: usePrinterSessionScope(),
    storageStatus: useOfflineDbStatus().status,
    layoutScript: useCallback(() => buildSessionInjection({ ...layout, mode: 'load-end' }), [layout]),
    onOpenOfflineRegister,
  };
  // The factory sees only the values of the render in which it runs; later ones reach the shell
  // through `follow`.
  const shell = useFlowInstance(() => createWebShell(around));

  useLayoutEffect(() => shell.start(), [shell]);
  // Has no dependency list, so it runs after every render. Effects run in the order they are
  // written, so on mounting `start` comes first.
  useLayoutEffect(() => shell.follow(around));
  useEffect(() => subscribeToMenuBoardPairingLinks(shell.openPairing), [shell]);
  return shell;
}
