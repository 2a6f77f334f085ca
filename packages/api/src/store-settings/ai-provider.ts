// No caller in the app.
import { AI_PROVIDER_OPTIONS, DEEPSEEK_PROVIDER, type AiProviderOption } from '../domains/assistant/ai-providers';

export const AI_UNLOCK_COPY = 'Entering a valid AI provider API key unlocks powerful AI features for your store.';

export function aiStatusLabel(
  status: { readonly configured?: boolean | null; readonly valid?: boolean | null } | null | undefined,
): string {
  if (status?.configured !== true) return 'Setup required';
  return status.valid === true ? 'AI unlocked' : 'Saved, needs test';
}

export function providerByValue(value: string | null | undefined): AiProviderOption {
  return AI_PROVIDER_OPTIONS.find((provider) => provider.value === value) ?? DEEPSEEK_PROVIDER;
}
