import { createStore } from '@brivel/core';
import type { RestaurantPosActions, RestaurantPosViewModel } from '@brivel/register';
import { vi, type Mock } from 'vitest';
import { registerView } from './views';

type SpiedActions = { readonly [Name in keyof RestaurantPosActions]: Mock<RestaurantPosActions[Name]> };

/**
 * A register that shows whatever a test sets, and whose every action is a spy, made when it is first asked for. Only the
 * charge sheet and the cash sheet open by themselves.
 */
export function stagedRegister(fields: Partial<RestaurantPosViewModel> = {}) {
  const store = createStore(registerView(fields));
  const spies: Record<string | symbol, Mock> = {
    onChargeStep: vi.fn((chargeStep: RestaurantPosViewModel['chargeStep']) => store.setState({ chargeStep })),
  };
  const actions = new Proxy(spies, { get: (_, name) => (spies[name] ??= vi.fn()) }) as SpiedActions;
  return { ...store, actions };
}
