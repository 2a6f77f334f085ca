import { useSyncExternalStore } from 'react';
import { useStore } from '../use-store';
import { subscribeToAccountAndCashier } from './at-register';
import { getActiveCashierSession, subscribeActiveCashierSession, type ActiveCashierSession } from './cashier-session';
import { getPrinterSessionScope, type PrinterSessionScope } from './printer-session-scope';
import { workspaceStore, type WorkspaceState } from './workspace-store';

export function useWorkspaceStore<Selected>(select: (state: WorkspaceState) => Selected): Selected {
  return useStore(workspaceStore, select);
}

export function useActiveCashierSession(): ActiveCashierSession {
  return useSyncExternalStore(subscribeActiveCashierSession, getActiveCashierSession);
}

export function usePrinterSessionScope(): PrinterSessionScope | null {
  return useSyncExternalStore(subscribeToAccountAndCashier, getPrinterSessionScope);
}
