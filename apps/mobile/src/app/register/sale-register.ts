import type { ReadableStore } from '@brivel/core';
import type { RestaurantPosActions, RestaurantPosViewModel } from '@brivel/register';
import { useRef, useSyncExternalStore } from 'react';

/** What the sale screen needs of the register: what to draw, and whom to call. */
export interface SaleRegister extends ReadableStore<RestaurantPosViewModel> {
  readonly actions: RestaurantPosActions;
}

/** Whether the cashier has to wait. The shelf keeps the status at "loading" too while it is read, and holds nobody up. */
export const isLoading = ({ status, reading }: RestaurantPosViewModel): boolean =>
  status === 'loading' && reading !== 'shelf';

/** These fields of the view model. The caller is drawn again only when one of them changes. */
export function useRegisterFields<Name extends keyof RestaurantPosViewModel>(
  register: SaleRegister,
  ...names: Name[]
): Pick<RestaurantPosViewModel, Name> {
  const kept = useRef<Pick<RestaurantPosViewModel, Name> | null>(null);
  return useSyncExternalStore(register.subscribe, () => {
    const view = register.getState();
    const last = kept.current;
    if (last && names.every((name) => Object.is(last[name], view[name]))) return last;
    // `fromEntries` forgets which keys it was given.
    kept.current = Object.fromEntries(names.map((name) => [name, view[name]])) as Pick<RestaurantPosViewModel, Name>;
    return kept.current;
  });
}
