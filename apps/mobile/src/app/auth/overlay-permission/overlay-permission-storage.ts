import { createWriteChain, getStoredValue, removeStoredValue, setStoredValue } from '@brivel/core';
import { asRecord, parseJson, stringOrAbsent, withoutAbsent } from '@brivel/core/values';
import { device } from '@brivel/device';

/** The two moments at which the permission is asked for. Each remembers its own answer. */
export type OverlayPromptMode = 'setup' | 'postPin';

export interface OverlayPermissionPreference {
  readonly promptedAt?: string;
  readonly dismissedAt?: string;
  readonly deniedAt?: string;
  readonly grantedAt?: string;
  readonly lastKnownGranted?: boolean;
}

const PREFERENCE_KEYS: Record<OverlayPromptMode, string> = {
  setup: 'brivel_overlay_permission_setup_prompt',
  postPin: 'brivel_overlay_permission_post_pin_prompt',
};
const POST_PIN_PENDING_KEY = 'brivel_overlay_permission_post_pin_pending';

const onWriteChain = createWriteChain();
const now = (): string => new Date(device.clock.now()).toISOString();

export async function readOverlayPermissionPreference(mode: OverlayPromptMode): Promise<OverlayPermissionPreference> {
  const stored = asRecord(parseJson(await getStoredValue(PREFERENCE_KEYS[mode])));
  return withoutAbsent({
    promptedAt: stringOrAbsent(stored.promptedAt),
    dismissedAt: stringOrAbsent(stored.dismissedAt),
    deniedAt: stringOrAbsent(stored.deniedAt),
    grantedAt: stringOrAbsent(stored.grantedAt),
    lastKnownGranted: typeof stored.lastKnownGranted === 'boolean' ? stored.lastKnownGranted : undefined,
  });
}

function merge(mode: OverlayPromptMode, change: OverlayPermissionPreference): Promise<void> {
  return onWriteChain(async () => {
    const merged = { ...(await readOverlayPermissionPreference(mode)), ...change };
    await setStoredValue(PREFERENCE_KEYS[mode], JSON.stringify(merged));
  });
}

async function recordAnswer(mode: OverlayPromptMode, answer: OverlayPermissionPreference): Promise<void> {
  await merge(mode, answer);
  if (mode === 'postPin') await clearOverlayPostPinPromptPending();
}

export const markOverlayPermissionPrompted = (mode: OverlayPromptMode) => merge(mode, { promptedAt: now() });

export const markOverlayPermissionDismissed = (mode: OverlayPromptMode) =>
  recordAnswer(mode, { dismissedAt: now(), lastKnownGranted: false });

export const markOverlayPermissionDenied = (mode: OverlayPromptMode) =>
  recordAnswer(mode, { deniedAt: now(), lastKnownGranted: false });

export const markOverlayPermissionGranted = (mode: OverlayPromptMode) =>
  recordAnswer(mode, { grantedAt: now(), lastKnownGranted: true });

export function markOverlayPostPinPromptPending(): Promise<void> {
  return setStoredValue(POST_PIN_PENDING_KEY, now());
}

export async function isOverlayPostPinPromptPending(): Promise<boolean> {
  return Boolean(await getStoredValue(POST_PIN_PENDING_KEY));
}

export function clearOverlayPostPinPromptPending(): Promise<void> {
  return removeStoredValue(POST_PIN_PENDING_KEY);
}
