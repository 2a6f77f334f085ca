import { createStore, type ReadableStore } from '@brivel/core';
import type { Stop } from '@brivel/device';

export type ToastType = 'success' | 'error' | 'info' | 'brivelWarning';

export interface ToastRequest {
  readonly type: ToastType;
  readonly text1: string;
  readonly text2?: string;
  /** Milliseconds on screen. */
  readonly visibilityTime?: number;
  /** Without it, a press hides the toast. */
  readonly onPress?: () => void;
  /** Called once, however the toast goes: its time, a swipe, or the next toast. */
  readonly onHide?: () => void;
}

export interface Toast extends ToastRequest {
  readonly id: number;
}

interface ToastState {
  readonly toast: Toast | null;
  /** The hosts inside open sheets, the uppermost last. */
  readonly sheetHosts: readonly string[];
}

const DEFAULT_VISIBILITY_MS = 5000;

const store = createStore<ToastState>({ toast: null, sheetHosts: [] });
let lastId = 0;
let timer: ReturnType<typeof setTimeout> | undefined;

export const toastStore: ReadableStore<ToastState> = store;

export function hideToast(): void {
  const { toast } = store.getState();
  if (!toast) return;
  clearTimeout(timer);
  store.setState({ toast: null });
  toast.onHide?.();
}

/** The newest message matters most, so it replaces the one on screen. */
export function showToast(request: ToastRequest): void {
  const replaced = store.getState().toast;
  clearTimeout(timer);
  timer = setTimeout(hideToast, request.visibilityTime ?? DEFAULT_VISIBILITY_MS);
  store.setState({ toast: { ...request, id: ++lastId } });
  replaced?.onHide?.();
}

export function addSheetHost(id: string): Stop {
  store.setState({ sheetHosts: [...store.getState().sheetHosts, id] });
  return () => store.setState({ sheetHosts: store.getState().sheetHosts.filter((other) => other !== id) });
}
