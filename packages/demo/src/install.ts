import { registerLocalDemoFetch } from '@brivel/api';
import { getLocalDemoState, handleLocalDemoCommerce, type LocalDemoState, resetLocalDemoData } from './commerce';
import { createDemoRouter, type DemoBackend, installLocalDemoNetworkBoundary } from './network';
import { answerTipsReport } from './reports';
import { handleLocalDemoSettings } from './settings';
import { handleLocalDemoWorkforce } from './workforce';
import { handleLocalDemoWorkspace } from './workspace';

/** In the order in which they are asked. */
export const LOCAL_DEMO_BACKENDS: readonly DemoBackend<LocalDemoState>[] = [
  handleLocalDemoWorkforce,
  handleLocalDemoWorkspace,
  handleLocalDemoCommerce,
  handleLocalDemoSettings,
];

export const localDemoFetch = createDemoRouter({
  answerPersonal: answerTipsReport,
  backends: LOCAL_DEMO_BACKENDS,
  getState: getLocalDemoState,
  resetState: resetLocalDemoData,
});

/** For the app's entry, before the first request: traffic that began earlier could not be cut when a demo starts. */
export function installLocalDemo(): void {
  installLocalDemoNetworkBoundary(localDemoFetch);
  registerLocalDemoFetch(localDemoFetch);
}
